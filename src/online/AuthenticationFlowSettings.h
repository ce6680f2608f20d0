#pragma once

#include "engine/Component.h"
#include "online/LoginFlow.h"

#include <memory>
#include <string>

namespace Larkvane::Authentication {

enum class InitialAccountType { TemporaryAccount };

// Builds login flows for guests.
class AuthenticationFlowSettings : public ::Kwy::Component {
public:
    InitialAccountType GuestAccountType = InitialAccountType::TemporaryAccount;
    virtual std::shared_ptr<ILoginFlow> Build();

protected:
    void OnCreate() override;
    LoginFlow::Parts PartsForGuests() const;
};

// The same with the social network, and with a choice where two accounts meet.
class AuthenticationFlowWithFacebookSettings : public AuthenticationFlowSettings {
public:
    std::string FacebookApplicationId;
    std::shared_ptr<ILoginFlow> Build() override;
    virtual std::shared_ptr<IProgressMerger> CreateProgressMerger();

protected:
    void OnStart() override;
};

// The same with Sign in with Apple.
class AuthenticationFlowWithAppleSettings : public AuthenticationFlowSettings {
public:
    std::shared_ptr<ILoginFlow> Build() override;
};

} // namespace Larkvane::Authentication
