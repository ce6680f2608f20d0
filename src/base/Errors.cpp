#include "base/Errors.h"

#include "base/Log.h"

#include <fmt/format.h>

#include <cstdlib>
#include <utility>

namespace Kwy {

Error::Error(std::string message, ErrorPtr inner)
    : message(std::move(message)), inner(std::move(inner)) {}

Error::~Error() = default;

std::string Error::FullText() const {
    std::string text = message;
    for (const Error* at = inner.get(); at; at = at->inner.get())
        text += ": " + at->message;
    return text;
}

ErrorPtr CaughtError() {
    try {
        throw;
    } catch (const Error& error) {
        return error.Share();
    } catch (const std::exception& error) {
        return std::make_shared<Error>(error.what());
    } catch (...) {
        return std::make_shared<Error>("something unknown was thrown");
    }
}

std::string FullText(const ErrorPtr& error) {
    return error ? error->FullText() : "NULL";
}

void AssertFailed(const char* condition, const std::string& sentence, const char* file, int line) {
    const std::string text = fmt::format("{}:{}: {} ({})", file, line, sentence, condition);
    Log::Error(text);
#ifndef NDEBUG
    fmt::print(stderr, "{}\n", text); // the log may be caught by a test, which ends here
    std::abort();
#else
    throw Error(text);
#endif
}

} // namespace Kwy
