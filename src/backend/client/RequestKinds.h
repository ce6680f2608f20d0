#pragma once

#include "backend/client/PlatformRequest.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/UrlBuilder.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"

// The kinds of requests. Each reads the answer of one sort of operation.
namespace Larkvane::Orbitune::Services {

template <typename T>
using FactoryPtr = std::shared_ptr<const IEntityFactory<T>>;

// One entity: an object, or the first element of a list.
template <typename T>
class GetSingleEntityRequest : public PlatformRequest<T> {
public:
    FactoryPtr<T> EntityFactory;
    bool ServerReturnsSingle = false, EmptyListResponseIsProtocolError = false;

protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override {
        if (!this->FailUnless(exchange, 200))
            this->Read(exchange, [&] { ReadEntity(exchange->ResponseTextBody()); });
        co_return;
    }

private:
    void ReadEntity(const std::string& body) {
        const ::Kwy::Value entity =
            ServerReturnsSingle ? this->ReadObject(body) : this->ReadFirst(body);
        if (entity.IsNone() && !ServerReturnsSingle) {
            if (EmptyListResponseIsProtocolError)
                throw ::Kwy::MissingKeyError("the answer is an empty list");
            throw UndefinedObjectException("/undefined-object", "Undefined Object Exception",
                                           "Server returned empty list");
        }
        this->result = EntityFactory->FromDictionary(entity);
    }
};

template <typename T>
class GetMultipleEntitiesRequest : public PlatformRequest<std::vector<T>> {
public:
    FactoryPtr<T> EntityFactory;

protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override {
        if (this->FailUnless(exchange, 200))
            co_return;
        this->Read(exchange, [&] {
            const ::Kwy::Value list = this->ReadList(exchange->ResponseTextBody());
            std::vector<T> entities;
            entities.reserve(list.Size());
            for (const ::Kwy::Value& entity : list.Items()) {
                if (!entity.IsObject())
                    throw ::Kwy::TypeError("an element of the answer is no object");
                entities.push_back(EntityFactory->FromDictionary(entity));
            }
            this->result = std::move(entities);
        });
    }
};

// One value that a function makes of the answer's text.
template <typename T>
class GetRequest : public PlatformRequest<T> {
public:
    using Converter = std::function<T(const std::string& text)>;
    explicit GetRequest(Converter converter) : converter(std::move(converter)) {
        if (!this->converter)
            throw ::Kwy::ArgumentError("converter cannot be null or empty.");
    }

protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override {
        if (this->FailUnless(exchange, 200))
            co_return;
        this->Read(exchange, [&] {
            try {
                this->result = converter(exchange->ResponseTextBody());
            } catch (const ProtocolBrokenException&) {
                throw;
            } catch (const ::Kwy::TypeError&) {
                throw;
            } catch (const ::Kwy::ArgumentError&) { // of a list that is shorter than expected
                throw ProtocolBrokenException("Unexpected server response: no elements in result",
                                              ::Kwy::CaughtError(), exchange);
            } catch (const std::exception&) {
                throw ProtocolBrokenException("Error occurred during conversion",
                                              ::Kwy::CaughtError(), exchange);
            }
        });
    }

private:
    Converter converter;
};

// Makes something. An answer that comes later is followed to where the new entity is.
template <typename T>
class CreateRequest : public PlatformRequest<T> {
public:
    FactoryPtr<T> EntityFactory;
    bool ServerReturnsSingle = false; // when the entity is read from its own address

protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override {
        constexpr std::uint32_t CREATED = 201, ACCEPTED = 202;
        if (exchange->ResponseStatusCode() == CREATED) {
            this->Read(exchange, [&] { ReadCreated(exchange->ResponseTextBody()); });
        } else if (exchange->ResponseStatusCode() == ACCEPTED) {
            const std::string location = co_await this->FollowLocation(exchange);
            if (this->error)
                co_return;
            const auto read = GetCreatedEntityRequest(location);
            this->abortRequested.push_back([read] { read->Abort(); });
            co_await read->Send();
            if (read->IsSuccessful())
                this->result = read->Result();
            else
                this->Fail(read->Error());
        } else {
            this->FailFrom(exchange);
        }
    }

private:
    void ReadCreated(const std::string& body) {
        const ::Kwy::Value entity =
            body.starts_with('[') ? this->ReadFirst(body) : this->ReadObject(body);
        if (entity.IsNone())
            throw ::Kwy::TypeError("the answer holds nothing new");
        this->result = EntityFactory->FromDictionary(entity);
    }

    RequestPtr<T> GetCreatedEntityRequest(const std::string& location) const {
        auto request = std::make_shared<GetSingleEntityRequest<T>>();
        request->handler = NewPlainHandler(location);
        request->EntityFactory = EntityFactory;
        request->requireSession = this->requireSession;
        request->ServerReturnsSingle = ServerReturnsSingle;
        request->EmptyListResponseIsProtocolError = true;
        return request;
    }
};

// Changes or deletes something; true once that has happened.
class EditRequest : public PlatformRequest<bool> {
protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override;
};

class AsyncPollRequestFactory : public IAsyncPollRequestFactory {
public:
    RequestPtr<std::string> PrepareLocationPollRequest(const std::string& location,
                                                       bool requireSession) override;
};

// Polls an operation until it is done. The result is the address of its outcome.
class AsyncPollRequest : public PlatformRequest<std::string> {
public:
    ::Kwy::Task Send() override { return Poll(shared_from_this()); }

protected:
    ::Kwy::Task HandleResponse(HandlerPtr exchange) override;

private:
    ::Kwy::Task Poll(std::shared_ptr<const void> keep);
    void ReadStatus(const HandlerPtr& exchange);
    std::string status = "pending";
};

// Asks once whether a session still lives. A refusal is the answer, no reason for a new login.
class SessionProbeRequest : public GetSingleEntityRequest<Session> {
public:
    ::Kwy::Task Send() override { return Probe(shared_from_this()); }

private:
    ::Kwy::Task Probe(std::shared_ptr<const void> keep);
};

// Another request, whose result is turned into something else.
template <typename TOriginal, typename TExtracted>
class ExtractRequestDecorator : public IRequest<TExtracted> {
public:
    using Extraction = std::function<TExtracted(const TOriginal&)>;
    ExtractRequestDecorator(RequestPtr<TOriginal> request, Extraction extraction)
        : request(std::move(request)), extraction(std::move(extraction)) {}

    ::Kwy::Task Send() override { return Perform(this->shared_from_this()); }
    bool IsFinished() const override { return isFinished; }
    ::Kwy::ErrorPtr Error() const override { return error; }
    HandlerPtr Handler() const override { return request->Handler(); }
    void Abort() override { request->Abort(); }
    float Progress() const override { return request->Progress(); }
    const TExtracted& Result() const override { return result; }

private:
    ::Kwy::Task Perform(std::shared_ptr<const void>) {
        co_await request->Send();
        error = request->Error();
        if (!error)
            Extract();
        isFinished = true;
    }
    void Extract() {
        try {
            result = extraction(request->Result());
        } catch (const std::exception&) {
            error = std::make_shared<ProtocolBrokenException>(
                "Extraction Failure", ::Kwy::CaughtError(), request->Handler());
        }
    }

    RequestPtr<TOriginal> request;
    Extraction extraction;
    TExtracted result{};
    ::Kwy::ErrorPtr error;
    bool isFinished = false;
};

} // namespace Larkvane::Orbitune::Services
