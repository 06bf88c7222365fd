#pragma once

#include <stdexcept>
#include <string>

// Failures inside the engine. What a city's service reports goes into the response of the operation instead.
class EDFeException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class EDFeExceptionNoPrivateKey : public EDFeException {
public:
    using EDFeException::EDFeException;
};

class EDFeExceptionTimeOut : public EDFeException {
public:
    using EDFeException::EDFeException;
};

class ENFSeException : public EDFeException {
public:
    using EDFeException::EDFeException;
};

// Raised by the XML layer.
class EXmlException : public EDFeException {
public:
    using EDFeException::EDFeException;
};

// Raised by the HTTP request classes.
class EWinReqResp : public EDFeException {
public:
    using EDFeException::EDFeException;
};
