#include "backend/client/ErrorFactories.h"

#include "backend/client/Masking.h"
#include "backend/client/Protocol.h"
#include "base/Texts.h"

namespace Larkvane::Orbitune {

using namespace ::Kwy;
using OptionalText = std::optional<std::string>;

const ErrorPtr& RequestNotSentException::Instance() {
    static const ErrorPtr INSTANCE = std::make_shared<RequestNotSentException>();
    return INSTANCE;
}

std::string ProtocolBrokenException::FullText() const {
    if (!Request)
        return Error::FullText();
    const MaskedExchange exchange(*Request);
    return Format("{0}\nCaused by:\n{1} {2}\n{3}\nStatus code: {4} Response body:\n{5}",
                  {Masked(Error::FullText()), Request->Method->Value(), exchange.url,
                   exchange.requestBody, std::to_string(Request->ResponseStatusCode()),
                   exchange.responseBody});
}

namespace {

using Make = ErrorPtr (*)(std::string type, std::string title, OptionalText details);

template <typename T>
ErrorPtr New(std::string type, std::string title, OptionalText details) {
    return std::make_shared<T>(std::move(type), std::move(title), std::move(details));
}

struct KnownType {
    std::string_view type;
    Make make;
};
constexpr KnownType KNOWN_TYPES[] = {
    {"/invalid-argument", New<InvalidArgumentException>},
    {"/invalid-argument/data-too-big", New<DataTooBigException>},
    {"/invalid-argument/invalid-owner-id", New<InvalidClanOwnerIdentifierException>},
    {"/invalid-argument/invalid-price", New<InvalidPriceException>},
    {"/invalid-argument/invalid-profile-structure", New<InvalidProfileStructureException>},
    {"/invalid-argument/no-matching-tournament", New<NoMatchingTournamentException>},
    {"/invalid-argument/not-participating", New<NotParticipatingException>},
    {"/invalid-argument/not-upgradable", New<NotUpgradableException>},
    {"/missing-argument", New<MissingArgumentException>},
    {"/illegal-access", New<IllegalAccessException>},
    {"/illegal-access/session", New<IllegalSessionException>},
    {"/undefined-object", New<UndefinedObjectException>},
    {"/undefined-object/price-not-found", New<PriceNotFoundException>},
    {"/operation-expired", New<OperationExpiredException>},
    {"/invalid-operation", New<InvalidOperationException>},
    {"/invalid-operation/account-merge-required", New<AccountMergeRequired>},
    {"/invalid-operation/already-claimed", New<AlreadyClaimedException>},
    {"/invalid-operation/already-in-clan", New<AlreadyInClanException>},
    {"/invalid-operation/already-participates", New<AlreadyParticipatesException>},
    {"/invalid-operation/insufficient-funds", New<InsufficientFundsException>},
    {"/invalid-operation/invalid-configuration", New<InvalidConfigurationException>},
    {"/invalid-operation/invalid-progress", New<InvalidProgressException>},
    {"/invalid-operation/limit-reached", New<LimitReachedException>},
    {"/invalid-operation/no-free-workers", New<NoFreeWorkersException>},
    {"/invalid-operation/no-rewards", New<NoRewardsException>},
    {"/invalid-operation/not-finished", New<NotFinishedException>},
    {"/invalid-operation/not-qualified", New<NotQualifiedException>},
    {"/invalid-operation/owner-can-not-leave", New<OwnerCanNotLeaveException>},
    {"/invalid-operation/received-all-rewards", New<ReceivedAllRewardsException>},
    {"/invalid-operation/tournaments-not-configured", New<TournamentsNotConfiguredException>},
    {"/precondition-failed", New<PreconditionFailedException>},
    {"/invalid-operation/body-too-large", New<BodyTooLargeException>},
    {"/busy-error", New<ServerIsBusyException>},
};

// Null counts as no text. A server may repeat what it was sent, secrets included.
OptionalText TextOrNone(const Value& body, const char* key) {
    const Value& value = body[key];
    return value.IsNone() ? std::nullopt : OptionalText(Masked(value.Text()));
}

ErrorPtr InternalErrorOf(const Value& body, std::string type, std::string title,
                         OptionalText details, std::uint32_t status) {
    return std::make_shared<InternalServerError>(
        std::move(type), std::move(title), std::move(details), status, TextOrNone(body, "error"),
        TextOrNone(body, "message"));
}

ErrorPtr ByStatus(std::uint32_t status, const Value& body, std::string type, std::string title,
                  OptionalText details) {
    switch (status) {
    case 400:
        return New<InvalidArgumentException>(type, title, details);
    case 403:
        return New<IllegalAccessException>(type, title, details);
    case 404:
        return New<UndefinedObjectException>(type, title, details);
    case 405:
        return New<InvalidOperationException>(type, title, details);
    case 412:
        return New<PreconditionFailedException>(type, title, details);
    case 413:
        return New<BodyTooLargeException>(type, title, details);
    case 499:
        return std::make_shared<RequestAbortedException>();
    default:
        return InternalErrorOf(body, type, title, details, status);
    }
}

ErrorPtr ReadError(const Value& body) {
    if (body.IsNone())
        throw MissingKeyError("the error says nothing");
    const std::string type = body.At("type").IsNone() ? "" : body.At("type").Text();
    const std::string title = body.At("title").IsNone() ? "" : Masked(body.At("title").Text());
    const std::uint32_t status = body.At("status").ToUnsigned();
    const OptionalText details = TextOrNone(body, "details");
    for (const KnownType& known : KNOWN_TYPES)
        if (known.type == type)
            return known.make(type, title, details);
    if (type == "/internal-error")
        return InternalErrorOf(body, type, title, details, status);
    return ByStatus(status, body, type, title, details);
}

} // namespace

ErrorPtr PlatformExceptionFactory::FromDictionary(const Value& dictionary,
                                                  const HandlerPtr& handler) const {
    try {
        return ReadError(dictionary);
    } catch (const MissingKeyError&) {
        return std::make_shared<ProtocolBrokenException>(
            "Error information returned by server had incomplete structure", CaughtError(),
            handler);
    } catch (const Error&) {
        return std::make_shared<ProtocolBrokenException>(
            "Error information returned by server was incorrect", CaughtError(), handler);
    }
}

ErrorPtr PlatformExceptionFactory::FromResponse(const HandlerPtr& handler) const {
    try {
        return FromDictionary(serializer->DeserializeSingle(handler->ResponseTextBody()), handler);
    } catch (const ProtocolBrokenException& broken) {
        switch (handler->ResponseStatusCode()) {
        case 414:
            return New<URITooLargeException>("/invalid-operation/uri-too-large", "URI too large",
                                             std::nullopt);
        case 413:
            return New<BodyTooLargeException>("/invalid-operation/body-too-large", "Body too large",
                                              std::nullopt);
        case 0:
            return std::make_shared<ServerUnreachableException>(
                handler->ResponseConnectionErrorMessage());
        default:
            return broken.Share();
        }
    }
}

ErrorPtr HttpExceptionFactory::FromResponse(const HandlerPtr& handler) const {
    const std::uint32_t status = handler->ResponseStatusCode();
    switch (status) {
    case 0:
        return std::make_shared<ServerUnreachableException>(
            handler->ResponseConnectionErrorMessage());
    case 400:
        return New<InvalidArgumentException>("", "", std::nullopt);
    case 403:
        return New<IllegalAccessException>("", "", std::nullopt);
    case 404:
        return New<UndefinedObjectException>("", "", std::nullopt);
    case 412:
        return New<PreconditionFailedException>("", "", std::nullopt);
    case 499:
        return std::make_shared<RequestAbortedException>();
    default:
        if (status < 500)
            return std::make_shared<ClientError>(status);
        return std::make_shared<InternalServerError>("", "", "", status);
    }
}

} // namespace Larkvane::Orbitune
