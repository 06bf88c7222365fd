BEGIN TRANSACTION;
CREATE TABLE path (unica integer primary key check (unica=1), dados text, NFSe_Pasta_xml text, nfse_preview boolean, nfe_preview boolean, nfse_pasta_logo text, nfse_pasta_logo_prefeitura text, nfse_imprimir_canhoto boolean, NFse_Nome_Impressora text, CAMERA_Host_IP text, banco_servidor text, banco_porta integer, banco_nome text, banco_usuario text, arquivos_endereco text, arquivos_usuario text, certificado_arquivo text);
INSERT INTO "path" VALUES(1,'','',0,1,'','',0,'','','',5432,'','','','','');
CREATE TABLE versao_banco (versao integer);
INSERT INTO "versao_banco" VALUES(1);
COMMIT;
