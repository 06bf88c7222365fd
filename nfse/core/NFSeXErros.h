#pragma once

#include <string_view>

// The engine's own messages: what it checks before sending and misses in an answer.
struct TErroDoMotor {
    std::string_view Codigo;
    std::string_view Descricao;
};

inline constexpr TErroDoMotor X001{"X001", "Serviço não implementado pelo Provedor."};
inline constexpr TErroDoMotor X002{"X002", "Nenhum RPS adicionado ao componente."};
inline constexpr TErroDoMotor X004{"X004", "Nenhum Evento adicionado ao componente"};
inline constexpr TErroDoMotor X101{"X101", "Número do Protocolo não informado."};
inline constexpr TErroDoMotor X102{"X102", "Número do RPS/DPS não informado."};
inline constexpr TErroDoMotor X103{"X103", "Série do Rps não informada."};
inline constexpr TErroDoMotor X104{"X104", "Tipo do Rps não informado."};
inline constexpr TErroDoMotor X105{"X105", "Número Inicial da NFSe não informado."};
inline constexpr TErroDoMotor X106{"X106", "Número Final da NFSe não informado."};
inline constexpr TErroDoMotor X107{"X107", "Pedido de Cancelamento não informado."};
inline constexpr TErroDoMotor X108{"X108", "Número da NFSe não informado."};
inline constexpr TErroDoMotor X109{"X109", "Código de Cancelamento não informado."};
inline constexpr TErroDoMotor X110{"X110", "Motivo do Cancelamento não informado."};
inline constexpr TErroDoMotor X111{"X111", "Número do Lote não informado."};
inline constexpr TErroDoMotor X112{"X112", "Série da NFSe não informada."};
inline constexpr TErroDoMotor X113{"X113", "Valor da NFSe não informado."};
inline constexpr TErroDoMotor X115{"X115", "Data Inicial não informada."};
inline constexpr TErroDoMotor X116{"X116", "Data Final não informada."};
inline constexpr TErroDoMotor X117{"X117", "Código de Verificação/Validação não informado."};
inline constexpr TErroDoMotor X118{"X118", "Chave da NFSe não informada."};
inline constexpr TErroDoMotor X119{"X119", "Emitente.WSUser não informado."};
inline constexpr TErroDoMotor X120{"X120", "Emitente.WSSenha não informada."};
inline constexpr TErroDoMotor X121{"X121", "Cadastro Econômico não informado."};
inline constexpr TErroDoMotor X122{"X122", "Data Emissão da NFSe não informada."};
inline constexpr TErroDoMotor X123{"X123", "Código do Serviço não informado."};
inline constexpr TErroDoMotor X124{"X124", "Emitente.WSChaveAcesso não informada."};
inline constexpr TErroDoMotor X125{"X125", "Emitente.WSChaveAutoriz não informada."};
inline constexpr TErroDoMotor X126{"X126", "Chave da DPS não informada."};
inline constexpr TErroDoMotor X127{"X127", "CNPJ do Tomador não informado."};
inline constexpr TErroDoMotor X128{"X128", "NSU não informado."};
inline constexpr TErroDoMotor X129{"X129", "Emitente.InscMun não informada."};
inline constexpr TErroDoMotor X130{"X130", "Emitente.CNPJ não informado."};
inline constexpr TErroDoMotor X131{"X131", "Data de Competencia não informada."};
inline constexpr TErroDoMotor X132{"X132", "Página de retorno da consulta não informada."};
inline constexpr TErroDoMotor X133{"X133", "Geral.CNPJPrefeitura não informado."};
inline constexpr TErroDoMotor X134{"X134", "Número da NFSe ou RPS não informado."};
inline constexpr TErroDoMotor X135{"X135", "Número da NFSe Substituta não informado."};
inline constexpr TErroDoMotor X136{"X136", "Data de Recibo não informada."};
inline constexpr TErroDoMotor X137{"X137", "CNPJ do Prestador não informado."};
inline constexpr TErroDoMotor X201{"X201", "WebService retornou um XML vazio."};
inline constexpr TErroDoMotor X202{"X202", "Lista de NFSe não encontrada! (ListaNfse)"};
inline constexpr TErroDoMotor X203{"X203", "Não foi retornado nenhuma NFSe."};
inline constexpr TErroDoMotor X204{"X204", "Confirmação do Cancelamento não encontrada."};
inline constexpr TErroDoMotor X205{"X205", "Retorno da Substituição não encontrado."};
inline constexpr TErroDoMotor X206{"X206", "Nfse Substituida não encontrada."};
inline constexpr TErroDoMotor X207{"X207", "Nfse Substituidora não encontrada."};
inline constexpr TErroDoMotor X208{"X208", "Não foi retornado nenhum Rps."};
inline constexpr TErroDoMotor X209{"X209", "Retorno do Cancelamento não encontrado."};
inline constexpr TErroDoMotor X210{"X210", "Nfse do Cancelamento não encontrada."};
inline constexpr TErroDoMotor X211{"X211", "Não foi retornado nenhum Evento."};
inline constexpr TErroDoMotor X212{"X212", "Não foi retornado nenhum JSON."};
inline constexpr TErroDoMotor X213{"X213", "Não foi retornado nenhum Token."};
inline constexpr TErroDoMotor X214{"X214", "Não foi retornado nenhum DANFSE, chave/ambiente pode estar errado."};
inline constexpr TErroDoMotor X215{"X215", "Identificacao do Prestador ou Senha inválida."};

// These three get the cause appended.
inline constexpr TErroDoMotor X800{"X800", "Erro de Validação: "};
inline constexpr TErroDoMotor X801{"X801", "Erro ao Assinar: "};
inline constexpr TErroDoMotor X999{"X999", "Erro de Conexão: "};

// X003 and X005 name the limit and the count; see TNFSeXProvider::ConferirQuantidade.
inline constexpr std::string_view CodigoLimiteExcedido = "X003";
inline constexpr std::string_view CodigoMinimoNaoAtingido = "X005";

// Raised by steps and client operations that a provider does not have; %s is the step's name.
inline constexpr std::string_view ServicoNaoImplementado = "Serviço %s não implementado para este provedor.";
inline constexpr std::string_view NenhumProvedorSelecionado = "Nenhum provedor selecionado";
