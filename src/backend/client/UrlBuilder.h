#pragma once

#include "backend/client/IHttpRequestHandler.h"
#include "backend/model/EnumValue.h"

#include <string>
#include <vector>

namespace Larkvane::Orbitune {
class Criteria;
}

namespace Larkvane::Orbitune::Services {

// Puts an address together: a path, then a query. One for each request.
class UrlBuilder {
public:
    explicit UrlBuilder(std::string basePath) : url(std::move(basePath)) {}

    // Segments may hold any text but "." and "..", which would lead elsewhere.
    UrlBuilder& WithUrlParameters(const std::vector<std::string>& segments);
    UrlBuilder& WithQueryString(const Criteria& criteria);
    UrlBuilder& WithQueryStringParameter(const std::string& name, const std::string& value);
    std::string BuildFullUrl() const; // on the backend; an absolute address stays as it is

private:
    UrlBuilder& Attach(const std::string& query);
    std::string url;
    bool queryStringAlreadyIncluded = false;
};

// A GET of an address that the backend has named, without the version header.
HandlerPtr NewPlainHandler(const std::string& location);

} // namespace Larkvane::Orbitune::Services
