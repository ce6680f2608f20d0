#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/AccountFlowManager.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <deque>

namespace Kwy {

// A page for trying out accounts: it shows who is logged in, and the results of the last steps.
class AccountsScreen : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(accountLabel, logLabel);
        w.Action("Connect", &AccountsScreen::Connect);
        w.Action("Disconnect", &AccountsScreen::Disconnect);
        w.Action("LogOut", &AccountsScreen::LogOut);
        w.Action("ShowConsents", &AccountsScreen::ShowConsents);
    }
    void OnCreate() override {
        before = Log::SetPlace([this](LogLevel level, const std::string& text) {
            if (before)
                before(level, text);
            lines.push_back(FirstCharacters(text, LINE_LENGTH));
            if (lines.size() > LINES)
                lines.pop_front();
        });
    }
    void OnDestroy() override { Log::SetPlace(before); }
    void OnUpdate() override {
        using Larkvane::Orbitune::Services::Registry;
        const auto session = Registry::SessionProvider().Session();
        constexpr const char* METHODS[] = {"nobody", "guest", "social network"};
        const auto method = int(Account::AccountFlowManager::Instance().LoadLoginMethod());
        accountLabel->text = Format("{0}\nlogged in as: {1}",
                                    {session ? session->AccountId.value_or("") : "no session",
                                     method >= 0 && method < 3 ? METHODS[method] : "unknown"});
        logLabel->text = Join({lines.begin(), lines.end()}, "\n");
    }

private:
    static constexpr std::size_t LINES = 14, LINE_LENGTH = 70;

    Callback<> Say(const std::string& text) {
        return Bind([text] { Log::Info(text); });
    }
    ErrorCallback Warn(const std::string& text) {
        return Bind([text](ErrorPtr error) {
            Log::Warning(text + ": " + (error ? error->Message() : ""));
        });
    }

    // Does the same as the options screen.
    void Connect() {
        Account::AccountFlowManager::Instance().AttachFacebook(nullptr, Say("Connected"),
                                                               Warn("Not connected"), false);
    }
    void Disconnect() {
        Account::AccountFlowManager::Instance().DetachFacebook(Say("Disconnected"),
                                                               Warn("Still connected"));
    }
    void LogOut() {
        Account::AccountFlowManager::Instance().LogoutFacebook(Say("Logged out"),
                                                               Warn("Still logged in"));
    }
    void ShowConsents() {
        if (const auto popup =
                ModalManager::Find<AbstractModalController>("GDPRProvidersPopupModal"))
            popup->Open();
    }

    Ref<Text> accountLabel, logLabel;
    std::deque<std::string> lines;
    Log::Place before;
};

REGISTER_COMPONENT(AccountsScreen);

} // namespace Kwy
