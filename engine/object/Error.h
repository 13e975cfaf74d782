#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// The errors that game code may raise. A call from the engine into a component catches them, reports them with the
// component's name and goes on with the next; see Guard.h.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // The name under which logs and crash reports list this kind of error.
    virtual const char* KindName() const { return "Error"; }
};

// Something that is none was used: an empty Shared or Asset, a Ref whose thing is gone.
class NullReferenceError : public Error {
public:
    explicit NullReferenceError(std::string_view what = "none was used");
    const char* KindName() const override { return "NullReferenceException"; }
};

class ArgumentError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "ArgumentException"; }
};

class OutOfRangeError : public ArgumentError {
public:
    using ArgumentError::ArgumentError;
    OutOfRangeError(std::string_view parameter, std::string_view actualValue);
    OutOfRangeError(std::string_view parameter, long long actualValue);
    const char* KindName() const override { return "ArgumentOutOfRangeException"; }
};

class NotImplementedError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "NotImplementedException"; }
};

// Text or data from outside that cannot be read.
class FormatError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "FormatException"; }
};

class InvalidOperationError : public Error {
public:
    using Error::Error;
    const char* KindName() const override { return "InvalidOperationException"; }
};

// "KindName: message" of any exception, for logs and reports.
std::string Describe(const std::exception& error);

[[noreturn]] void ThrowNullReference(const char* typeName);

}
