#include "app/startup/LocalSocialNetwork.h"

#include "base/Value.h"
#include "engine/phone/PhoneSheet.h"

#include <algorithm>
#include <vector>

namespace Kwy {

namespace {

struct Person {
    const char *id, *name;
};
constexpr Person PEOPLE[] = {{"ride1001", "Maja Lindqvist"}, {"ride1002", "Teo Marchetti"}};
// Friends of both.
constexpr Person FRIENDS[] = {{"ride2001", "Ina Solheim"}, {"ride2002", "Bruno Keller"}};
constexpr int CANCELLED = 2, FAILS = 3; // answers below the names of the people

constexpr const char* NOBODY_VOUCHES = "nobody on this machine can vouch for you at this backend";

class LocalSocialNetwork : public SocialNetwork {
public:
    LocalSocialNetwork(Phone& phone, Vouch vouch) : phone(phone), vouch(std::move(vouch)) {}
    void Start(Callback<> started) override {
        phone.Later([started] { started(); });
    }
    void Activate() override {}
    void SetAutomaticEvents(bool) override {}
    void SetAdvertiserId(bool) override {}
    void LogEvent(const std::string&, std::optional<double>, const Value&) override {}
    void LogPurchase(double, const std::string&, const Value&) override {}

    void LogIn(const std::vector<std::string>&, Callback<void(LoginAnswer)> answer) override {
        std::vector<std::string> answers{PEOPLE[0].name, PEOPLE[1].name, "ID_CANCEL_BTN"};
        if (Setting("SocialNetworkFails") == "on") // to try out the error messages
            answers.push_back("ID_PHONE_LOGIN_FAILS");
        PhoneSheet::Ask("ID_PHONE_LOGIN_TITLE", "ID_PHONE_LOGIN_TEXT", answers,
                        answer.Then([this](int choice) { return Answer(choice); }));
    }
    void LogOut() override {
        phone.credentials->Remove(TOKEN);
        phone.credentials->Remove(USER);
    }
    std::string Token() override { return phone.credentials->Read(TOKEN).value_or(""); }
    std::string UserId() override { return phone.credentials->Read(USER).value_or(""); }
    std::string AppId() override { return Setting("SocialNetworkAppId"); }

    void Query(const std::string&, const std::string& path,
               Callback<void(TextAnswer)> answer) override {
        TextAnswer result;
        if (Token().empty())
            result.error = "not logged in";
        else
            result.text = WriteJson(Read(path));
        phone.Later([answer, result] { answer(result); });
    }
    void Invite(const std::string& message, Callback<void(TextAnswer)> answer) override {
        PhoneSheet::Ask(
            "ID_PHONE_INVITE_TITLE", message, {"ID_PHONE_INVITE", "ID_CANCEL_BTN"},
            answer.Then([](int choice) { return TextAnswer{choice == 0 ? "" : "cancelled", ""}; }));
    }

private:
    LoginAnswer Answer(int choice) {
        if (choice == CANCELLED)
            return {true, "", ""};
        if (choice == FAILS)
            return {false, "the network does not answer", ""};
        const std::string token = vouch(std::string("facebook/") + PEOPLE[choice].id);
        if (token.empty())
            return {false, NOBODY_VOUCHES, ""};
        phone.credentials->Write(USER, PEOPLE[choice].id);
        phone.credentials->Write(TOKEN, token);
        return {false, "", token};
    }
    Value Read(const std::string& path) {
        if (path.find("/friends") != std::string::npos) {
            Value friends = Value::List();
            for (const Person& one : FRIENDS)
                friends.Add(Describe(one));
            return Value::Object({{"data", friends}});
        }
        if (path.find("/picture") != std::string::npos) // these people have no pictures
            return Value::Object({{"data", Value::Object()}});
        const auto me = std::find_if(std::begin(PEOPLE), std::end(PEOPLE),
                                     [&](const Person& one) { return UserId() == one.id; });
        return me == std::end(PEOPLE) ? Value::Object() : Describe(*me);
    }
    static Value Describe(const Person& one) {
        return Value::Object({{"id", one.id}, {"name", one.name}});
    }

    static constexpr const char *TOKEN = "SocialNetworkToken", *USER = "SocialNetworkUser";
    Phone& phone; // it owns this object
    Vouch vouch;
};

// "Not supported", as on most phones, unless a setting enables it.
class LocalAppleSignIn : public AppleSignIn {
public:
    explicit LocalAppleSignIn(Vouch vouch) : vouch(std::move(vouch)) {}
    bool IsSupported() override { return Setting("AppleSignIn") == "on"; }
    void SignIn(bool quick, Callback<void(Credential)> answer) override {
        if (quick)
            Phone::Current().Later([answer, given = Answer(0)] { answer(given); });
        else
            PhoneSheet::Ask("ID_PHONE_ACCOUNT_TITLE", "", {"ID_PHONE_LOGIN", "ID_CANCEL_BTN"},
                            answer.Then([this](int choice) { return Answer(choice); }));
    }
    void StateOf(const std::string& userId, Callback<void(UserState)> answer) override {
        const UserState state = userId == USER ? UserState::AUTHORISED : UserState::NOT_FOUND;
        Phone::Current().Later([answer, state] { answer(state); });
    }

private:
    Credential Answer(int choice) const {
        if (choice != 0)
            return {true, "", "", ""};
        const std::string token = vouch(std::string("custom/") + USER);
        return {false, token.empty() ? NOBODY_VOUCHES : "", USER, token};
    }

    static constexpr const char* USER = "ride.3001";
    Vouch vouch;
};

} // namespace

std::shared_ptr<SocialNetwork> MakeLocalSocialNetwork(Phone& phone, Vouch vouch) {
    return std::make_shared<LocalSocialNetwork>(phone, std::move(vouch));
}

std::shared_ptr<AppleSignIn> MakeLocalAppleSignIn(Vouch vouch) {
    return std::make_shared<LocalAppleSignIn>(std::move(vouch));
}

} // namespace Kwy
