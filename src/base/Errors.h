#pragma once

#include <memory>
#include <stdexcept>
#include <string>

namespace Kwy {

class Error;

// A failure on its way to the code that can handle it: shared, typed, maybe none.
using ErrorPtr = std::shared_ptr<const Error>;

// The root of all errors that the game tells apart. They are tested by class, base classes
// included: `if (IsA<FormatError>(error))`.
class Error : public std::exception {
public:
    explicit Error(std::string message, ErrorPtr inner = nullptr);
    ~Error() override;

    const std::string& Message() const { return message; }
    const ErrorPtr& Inner() const { return inner; }
    // The message with those of all inner errors, for logs.
    virtual std::string FullText() const;
    const char* what() const noexcept override { return message.c_str(); }

    // A copy that keeps the class, so that a caught error can be handed on. Each class that others
    // test for says SHARED_ERROR(Class).
    virtual ErrorPtr Share() const { return std::make_shared<Error>(*this); }

private:
    std::string message;
    ErrorPtr inner;
};

#define SHARED_ERROR(Class)                                                                        \
    ::Kwy::ErrorPtr Share() const override {                                                       \
        return std::make_shared<Class>(*this);                                                     \
    }

std::string FullText(const ErrorPtr& error); // "NULL" for none

template <typename T>
bool IsA(const ErrorPtr& error) {
    return dynamic_cast<const T*>(error.get()) != nullptr;
}

// The error that is being handled now, to be passed on. Only inside a catch block.
ErrorPtr CaughtError();

// What can be wrong with a value from outside.
class TypeError : public Error { // a text where a list should be
public:
    using Error::Error;
    SHARED_ERROR(TypeError)
};
class ArgumentError : public Error { // of the right type, but not allowed
public:
    using Error::Error;
    SHARED_ERROR(ArgumentError)
};
class FormatError : public Error { // a text that does not read as a number, a date, JSON ...
public:
    using Error::Error;
    SHARED_ERROR(FormatError)
};
class OverflowError : public Error { // a number that the wanted type cannot hold
public:
    using Error::Error;
    SHARED_ERROR(OverflowError)
};
class MissingKeyError : public Error {
public:
    using Error::Error;
    SHARED_ERROR(MissingKeyError)
};
// A file, a folder or a disk that does not do what it should.
class FileError : public Error {
public:
    using Error::Error;
    SHARED_ERROR(FileError)
};

// For states that only a mistake in our code can cause. It logs the sentence with file and line,
// then stops a debug build; other builds throw, which ends only the current hook, tap or task.
#define ASSERT(condition, sentence)                                                                \
    do {                                                                                           \
        if (!(condition))                                                                          \
            ::Kwy::AssertFailed(#condition, sentence, __FILE__, __LINE__);                         \
    } while (false)

[[noreturn]] void AssertFailed(const char* condition, const std::string& sentence, const char* file,
                               int line);

} // namespace Kwy
