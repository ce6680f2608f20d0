#pragma once

#include "base/Errors.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Larkvane::Orbitune {

class IHttpRequestHandler;

// What can go wrong between the game and its backend. A request holds its error, and callers test
// it by class: `if (IsA<InsufficientFundsException>(request->Error()))`. Bases count, but not every
// error derives from the one that its type seems to name.

class HttpException : public ::Kwy::Error {
public:
    HttpException(std::uint32_t statusCode, std::string message)
        : Error(std::move(message)), StatusCode(statusCode) {}
    SHARED_ERROR(HttpException)
    std::uint32_t StatusCode;
};

// A download that the other side refused.
class ClientError : public HttpException {
public:
    explicit ClientError(std::uint32_t statusCode)
        : HttpException(statusCode, "the server answered " + std::to_string(statusCode)) {}
    SHARED_ERROR(ClientError)
};

// What the backend itself says: a type like "/invalid-operation/insufficient-funds", a title and
// sometimes details.
class PlatformException : public HttpException {
public:
    PlatformException(std::string type, std::string title, std::optional<std::string> details,
                      std::uint32_t statusCode)
        : HttpException(statusCode, title + " " + details.value_or("")), Type(std::move(type)),
          Title(std::move(title)), Details(std::move(details)) {}
    SHARED_ERROR(PlatformException)
    std::string Type, Title;
    std::optional<std::string> Details;
};

#define PLATFORM_ERROR(Class, Base, STATUS)                                                        \
    class Class : public Base {                                                                    \
    public:                                                                                        \
        Class(std::string type, std::string title, std::optional<std::string> details,             \
              std::uint32_t statusCode = STATUS)                                                   \
            : Base(std::move(type), std::move(title), std::move(details), statusCode) {}           \
        SHARED_ERROR(Class)                                                                        \
    };

PLATFORM_ERROR(InvalidArgumentException, PlatformException, 400)
PLATFORM_ERROR(DataTooBigException, InvalidArgumentException, 400)
PLATFORM_ERROR(InvalidPriceException, InvalidArgumentException, 400)
PLATFORM_ERROR(NotUpgradableException, InvalidArgumentException, 400)
PLATFORM_ERROR(InvalidClanOwnerIdentifierException, PlatformException, 400)
PLATFORM_ERROR(InvalidProfileStructureException, PlatformException, 400)
PLATFORM_ERROR(NoMatchingTournamentException, PlatformException, 400)
PLATFORM_ERROR(NotParticipatingException, PlatformException, 400)
PLATFORM_ERROR(MissingArgumentException, PlatformException, 400)
PLATFORM_ERROR(IllegalAccessException, PlatformException, 403)
PLATFORM_ERROR(IllegalSessionException, IllegalAccessException, 403)
PLATFORM_ERROR(UndefinedObjectException, PlatformException, 404)
PLATFORM_ERROR(PriceNotFoundException, UndefinedObjectException, 404)
PLATFORM_ERROR(OperationExpiredException, PlatformException, 404)
PLATFORM_ERROR(InvalidOperationException, PlatformException, 405)
PLATFORM_ERROR(AccountMergeRequired, InvalidOperationException, 405)
PLATFORM_ERROR(AlreadyInClanException, InvalidOperationException, 405)
PLATFORM_ERROR(InsufficientFundsException, InvalidOperationException, 405)
PLATFORM_ERROR(InvalidConfigurationException, InvalidOperationException, 405)
PLATFORM_ERROR(LimitReachedException, InvalidOperationException, 405)
PLATFORM_ERROR(NoFreeWorkersException, InvalidOperationException, 405)
PLATFORM_ERROR(NotFinishedException, InvalidOperationException, 405)
PLATFORM_ERROR(NotQualifiedException, InvalidOperationException, 405)
PLATFORM_ERROR(AlreadyClaimedException, PlatformException, 405)
PLATFORM_ERROR(AlreadyParticipatesException, PlatformException, 405)
PLATFORM_ERROR(InvalidProgressException, PlatformException, 405)
PLATFORM_ERROR(NoRewardsException, PlatformException, 405)
PLATFORM_ERROR(OwnerCanNotLeaveException, PlatformException, 405)
PLATFORM_ERROR(ReceivedAllRewardsException, PlatformException, 405)
PLATFORM_ERROR(TournamentsNotConfiguredException, PlatformException, 405)
PLATFORM_ERROR(PreconditionFailedException, PlatformException, 412)
PLATFORM_ERROR(BodyTooLargeException, PlatformException, 413)
PLATFORM_ERROR(URITooLargeException, PlatformException, 414)
PLATFORM_ERROR(ServerIsBusyException, PlatformException, 503)
#undef PLATFORM_ERROR

class RequestAbortedException : public PlatformException {
public:
    RequestAbortedException()
        : PlatformException("/aborted", "Request was aborted by user action.", "", 499) {}
    SHARED_ERROR(RequestAbortedException)
};

class InternalServerError : public PlatformException {
public:
    InternalServerError(std::string type, std::string title, std::optional<std::string> details,
                        std::uint32_t statusCode, std::optional<std::string> error = {},
                        std::optional<std::string> message = {})
        : PlatformException(std::move(type), std::move(title), std::move(details), statusCode),
          InternalError(std::move(error)), InternalMessage(std::move(message)) {}
    SHARED_ERROR(InternalServerError)
    std::optional<std::string> InternalError, InternalMessage;
};

// An answer that is not what it should be.
class ProtocolBrokenException : public ::Kwy::Error {
public:
    explicit ProtocolBrokenException(std::string message, ::Kwy::ErrorPtr inner = nullptr,
                                     std::shared_ptr<const IHttpRequestHandler> request = nullptr)
        : Error(std::move(message), std::move(inner)), Request(std::move(request)) {}
    SHARED_ERROR(ProtocolBrokenException)
    std::string FullText() const override; // with the exchange, without its secrets
    std::shared_ptr<const IHttpRequestHandler> Request;
};

// No answer at all.
class ServerUnreachableException : public ::Kwy::Error {
public:
    using Error::Error;
    SHARED_ERROR(ServerUnreachableException)
};

// The error of a request that has not been sent yet.
class RequestNotSentException : public ::Kwy::Error {
public:
    RequestNotSentException() : Error("Request was not sent!") {}
    SHARED_ERROR(RequestNotSentException)
    static const ::Kwy::ErrorPtr& Instance();
};

class EntityTooBigException : public ::Kwy::Error {
public:
    EntityTooBigException() : Error("Provided entity is too big") {}
    SHARED_ERROR(EntityTooBigException)
};

class MaximumNumberOfPollRequestsReachedException : public ::Kwy::Error {
public:
    MaximumNumberOfPollRequestsReachedException()
        : Error("Maximum number of poll request was executed but operation is not yet completed.") {
    }
    SHARED_ERROR(MaximumNumberOfPollRequestsReachedException)
};

class NotInCacheException : public ::Kwy::Error {
public:
    NotInCacheException() : Error("Specified file was not found in cache") {}
    SHARED_ERROR(NotInCacheException)
};

class InvalidSDKUsageException : public ::Kwy::Error {
public:
    using Error::Error;
    SHARED_ERROR(InvalidSDKUsageException)
};

} // namespace Larkvane::Orbitune
