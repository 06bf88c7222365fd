#pragma once

// Namespaces of the standard. Cities use them as stems of their own, also for SOAP actions.
inline constexpr char NS_ABRASF[] = "http://nfse.abrasf.org.br";                                // web services
inline constexpr char NS_ABRASF_XSD[] = "http://www.abrasf.org.br/nfse.xsd";                    // documents 2.0x
inline constexpr char NS_ABRASF_V1_XSD[] = "http://www.abrasf.org.br/ABRASF/arquivos/nfse.xsd"; // documents 1.00
inline constexpr char NS_ABRASF_NFSE[] = "http://www.abrasf.org.br/nfse";

// What a .NET service has that names no namespace of its own.
inline constexpr char NS_TEMPURI[] = "http://tempuri.org/";
// The same for a Java service.
inline constexpr char NS_DEFAULTNAMESPACE[] = "http://DefaultNamespace";
