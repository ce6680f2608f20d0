#include "backend/client/UrlBuilder.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/model/Errors.h"
#include "base/Formats.h"

namespace Larkvane::Orbitune::Services {

using namespace ::Kwy;

UrlBuilder& UrlBuilder::WithUrlParameters(const std::vector<std::string>& segments) {
    for (const std::string& segment : segments) {
        if (segment == "." || segment == "..")
            throw ArgumentError("\"" + segment + "\" cannot be part of an address");
        url += "/" + PercentEncode(segment);
    }
    return *this;
}

UrlBuilder& UrlBuilder::WithQueryString(const Criteria& criteria) {
    return Attach(Registry::QueryStringFactory().FromCriteria(criteria));
}

UrlBuilder& UrlBuilder::WithQueryStringParameter(const std::string& name,
                                                 const std::string& value) {
    return Attach(Registry::QueryStringFactory().FromSimpleParameters(name, value));
}

UrlBuilder& UrlBuilder::Attach(const std::string& query) {
    if (!query.empty()) {
        url += (queryStringAlreadyIncluded ? "&" : "?") + query;
        queryStringAlreadyIncluded = true;
    }
    return *this;
}

std::string UrlBuilder::BuildFullUrl() const {
    return WebAddress::Parse(Registry::PlatformURL()).Resolve(url).Text();
}

namespace {
bool IsEncrypted(const std::string& address) {
    return WebAddress::Parse(address).scheme == "https";
}
} // namespace

HandlerPtr NewPlainHandler(const std::string& location) {
    HandlerPtr handler = Registry::OrbituneRequestHandlerFactory().CreateHttpRequestHandler();
    handler->URL = UrlBuilder(location).BuildFullUrl();
    // The request may carry the session, which must not be sent without encryption.
    if (IsEncrypted(Registry::PlatformURL()) && !IsEncrypted(handler->URL))
        throw ProtocolBrokenException("The backend names an address without encryption: " +
                                      handler->URL);
    return handler;
}

} // namespace Larkvane::Orbitune::Services
