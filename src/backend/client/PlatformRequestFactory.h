#pragma once

#include "backend/client/Protocol.h"
#include "backend/client/RequestKinds.h"
#include "backend/client/UrlBuilder.h"

// What most request factories build with. Each factory turns the operations of one feature into
// requests; together they are the backend's whole interface.
namespace Larkvane::Orbitune::Services {

class PlatformRequestFactory {
protected:
    PlatformRequestFactory(); // keeps the registry's handler factory and serializer

    HandlerPtr CreateHttpRequestHandler(const HttpMethod& method, const std::string& url) const;
    // The same with a body; an EntityTooBigException beyond 20480 characters.
    HandlerPtr CreateHttpRequestHandler(const HttpMethod& method, const std::string& url,
                                        const Value& body) const;
    static void SetIdempotencyHeader(IHttpRequestHandler& handler, const std::string& id);

    template <typename TFactory>
    using EntityOf = std::remove_cvref_t<decltype(std::declval<const TFactory&>().FromDictionary(
        std::declval<const Value&>()))>;

    // A list of entities.
    template <typename TFactory>
    auto PrepareGetMultipleEntitiesRequest(const std::string& url,
                                           const std::shared_ptr<TFactory>& entityFactory,
                                           bool requireSession = true) const {
        using T = EntityOf<TFactory>;
        auto request = std::make_shared<GetMultipleEntitiesRequest<T>>();
        request->handler = CreateHttpRequestHandler(HttpMethods::GET, url);
        request->EntityFactory = entityFactory;
        request->requireSession = requireSession;
        return RequestPtr<std::vector<T>>(request);
    }
    // One entity: the first of a list, or an object where `serverReturnsSingle` says so.
    template <typename TFactory>
    auto PrepareGetSingleEntityRequest(const std::string& url,
                                       const std::shared_ptr<TFactory>& entityFactory,
                                       bool requireSession = true,
                                       bool serverReturnsSingle = false) const {
        using T = EntityOf<TFactory>;
        auto request = std::make_shared<GetSingleEntityRequest<T>>();
        request->handler = CreateHttpRequestHandler(HttpMethods::GET, url);
        request->EntityFactory = entityFactory;
        request->requireSession = requireSession;
        request->ServerReturnsSingle = serverReturnsSingle;
        return RequestPtr<T>(request);
    }
    template <typename T>
    RequestPtr<T> PrepareGetSingleValueRequest(const std::string& url,
                                               typename GetRequest<T>::Converter converter) const {
        auto request = std::make_shared<GetRequest<T>>(std::move(converter));
        request->handler = CreateHttpRequestHandler(HttpMethods::GET, url);
        return request;
    }
    // Without a body when `entity` is none.
    template <typename TFactory>
    auto PrepareCreateEntityRequest(const std::string& url, const Value& entity,
                                    const std::shared_ptr<TFactory>& entityFactory,
                                    bool requireSession = true,
                                    bool serverReturnsSingle = false) const {
        using T = EntityOf<TFactory>;
        auto request = std::make_shared<CreateRequest<T>>();
        request->handler = CreateHttpRequestHandler(HttpMethods::POST, url, entity);
        request->EntityFactory = entityFactory;
        request->requireSession = requireSession;
        request->ServerReturnsSingle = serverReturnsSingle;
        return RequestPtr<T>(request);
    }
    Edit PrepareUpdateEntityRequest(const std::string& url, const Value& entity) const;
    Edit PrepareDeleteEntityRequest(const std::string& url) const;
    Edit PrepareModificationRequest(const HttpMethod& method, const std::string& url,
                                    const Value& body) const;

private:
    Edit MakeEdit(HandlerPtr handler) const;
    std::shared_ptr<IHttpRequestHandlerFactory> handlerFactory;
    std::shared_ptr<ITextProtocolSerializer> serializer;
};

} // namespace Larkvane::Orbitune::Services
