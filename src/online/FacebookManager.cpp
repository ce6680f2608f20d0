#include "online/FacebookManager.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/Value.h"
#include "engine/Phone.h"
#include "online/GDPRService.h"
#include "online/PlayerSide.h"
#include "runtime/Answer.h"
#include "runtime/Coroutiner.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

namespace {

constexpr int PICTURE_SIZE = 128;
constexpr double LONGEST_PAUSE = 30; // seconds between two tries

SocialNetwork& Network() {
    return *Phone::Current().social;
}

bool HasConsent() {
    const auto consent = ServiceLocator::Instance().GDPR;
    return consent && consent->IsAccepted(GDPRDependantServices::FACEBOOK);
}

// The pause before a try: none at first, then longer each time.
class Pause {
public:
    Wait Next() {
        const double seconds = next;
        next = std::clamp(next * 2, 1.0, LONGEST_PAUSE);
        return RealSeconds(seconds);
    }

private:
    double next = 0;
};

// An answer of the network.
struct Reply {
    Value value;
    std::string error; // empty: there was none
};
TaskOf<Reply> Ask(std::string path) {
    Answer<SocialNetwork::TextAnswer> arrived;
    Network().Query("GET", path, arrived);
    const SocialNetwork::TextAnswer text = co_await arrived;
    if (!text.error.empty())
        co_return {{}, text.error};
    try {
        co_return {ParseJson(text.text), ""};
    } catch (const Error& broken) {
        co_return {{}, broken.Message()};
    }
}

// Empty after a failure.
TaskOf<std::string> Download(std::string address) {
    const auto request =
        Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(address);
    co_await request->Send();
    co_return request->IsSuccessful() ? request->Result() : "";
}

// Other players may have put any text into their ids.
bool IsUserId(std::string_view id) {
    return !id.empty() && id != "." && id != ".." &&
           std::ranges::all_of(id, [](unsigned char letter) {
               return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
           });
}

} // namespace

// --- The network itself

void FacebookManager::Init() {
    if (state != FacebookManagerState::NOT_INITIALIZED)
        return;
    state = FacebookManagerState::INITIALIZING;
    Network().Start(Bind([this] { SetInit(); }));
}

void FacebookManager::SetInit() {
    state = FacebookManagerState::INITIALIZED;
    try {
        Network().SetAutomaticEvents(HasConsent());
        Network().SetAdvertiserId(HasConsent());
    } catch (const std::exception& error) {
        Log::Error(std::string("Facebook SetInit exception: ") + error.what());
    }
    Network().Activate();
    LogFacebookEvent("AppOpen");
    Phone::Current().analytics->Design("AppOpen");
}

void FacebookManager::Resume() {
    if (state == FacebookManagerState::NOT_INITIALIZED)
        Init();
    else if (state != FacebookManagerState::INITIALIZING)
        Network().Activate();
}

void FacebookManager::OnPause(bool paused) {
    if (!paused)
        Resume();
}

// --- The player

void FacebookManager::OnLoggedIn() {
    state = FacebookManagerState::INITIALIZED;
    ++login;
    Start(LoadUser(login));
    Start(LoadUserPicture(login));
}

Task FacebookManager::LoadUser(int forLogin) {
    for (Pause pause;; co_await pause.Next()) {
        const Reply user = co_await Ask("/me?fields=id,name");
        if (login != forLogin)
            co_return;
        if (user.error.empty()) {
            userName = user.value["name"].TextOr("");
            co_return;
        }
    }
}

Task FacebookManager::LoadUserPicture(int forLogin) {
    for (Pause pause;; co_await pause.Next()) {
        const PicturePtr picture =
            co_await FetchPicture(GetPictureURL("me", PICTURE_SIZE, PICTURE_SIZE));
        if (login != forLogin)
            co_return;
        if (picture) {
            profileTexture = picture;
            co_return;
        }
    }
}

std::string FacebookManager::GetUserId() const {
    return IsLoggedIn() ? Network().UserId() : "";
}

std::string FacebookManager::GetAccessToken() const {
    return IsLoggedIn() ? Network().Token() : "";
}

std::string FacebookManager::GetAppId() const {
    return state == FacebookManagerState::INITIALIZED ? Network().AppId() : "";
}

void FacebookManager::Logout(Callback<> callback) {
    state = FacebookManagerState::LOGGING_OUT;
    Network().LogOut();
    ForgetUser();
    callback();
}

void FacebookManager::AccountSwitched() {
    ForgetUser();
}

void FacebookManager::ForgetUser() {
    ++login;
    userName.reset();
    profileTexture = nullptr;
    friends.reset();
    state = FacebookManagerState::INITIALIZED;
}

// --- Pictures

std::string FacebookManager::GetPictureURL(const std::string& facebookID, std::optional<int> width,
                                           std::optional<int> height,
                                           std::optional<std::string> type) {
    std::string url = "/" + facebookID + "/picture?g";
    if (width)
        url += "&width=" + std::to_string(*width);
    if (height)
        url += "&height=" + std::to_string(*height);
    if (type)
        url += "&type=" + *type;
    return url + "&redirect=false";
}

void FacebookManager::LoadPicture(const std::string& url, LoadPictureCallback callback) {
    Start([](FacebookManager* self, std::string from, LoadPictureCallback found) -> Task {
        if (const PicturePtr picture = co_await self->FetchPicture(from))
            found(picture);
    }(this, url, callback));
}

TaskOf<PicturePtr> FacebookManager::FetchPicture(std::string url) {
    const Reply answer = co_await Ask(url);
    const std::string address = answer.value["data"]["url"].TextOr("");
    co_return address.empty() ? nullptr : Picture::Decode(co_await Download(address));
}

static Task ShowPicture(std::string address, FacebookManager::LoadPictureCallback callback) {
    if (const PicturePtr picture = Picture::Decode(co_await Download(address)))
        callback(picture);
}

void FacebookManager::LoadProfilePictureWithoutFacebookAPI(const std::string& facebookId,
                                                           LoadPictureCallback callback) {
    const std::string pictures = Setting("SocialNetworkPictures");
    if (IsUserId(facebookId) && !pictures.empty())
        Coroutiner::StartCoroutine(
            ShowPicture(pictures + facebookId + "/picture?type=normal", callback));
}

Task FacebookManager::LoadProfilePictureData(std::string dataUrl, LoadPictureCallback callback) {
    const std::string text = co_await Download(dataUrl);
    std::string address;
    try {
        address = ParseJson(text)["picture"]["data"]["url"].TextOr("");
    } catch (const Error&) { // then there is no picture
    }
    if (!address.empty())
        co_await ShowPicture(address, callback);
}

// --- Friends

static const char* NameOf(FacebookManagerState state) {
    constexpr const char* NAMES[] = {"NOT_INITIALIZED", "INITIALIZING", "INITIALIZED",
                                     "LOGGING_IN",      "LOGGING_OUT",  "RETRIEVING_FRIENDS"};
    return NAMES[int(state)];
}

void FacebookManager::GetFriends(Callback<void(std::vector<FacebookUser>)> callback,
                                 Callback<void(std::string)> errorCallback) {
    if (state != FacebookManagerState::INITIALIZED) {
        errorCallback(std::string("FacebookManager::GetFriends - Wrong state on FacebookManager ") +
                      NameOf(state));
        return;
    }
    friendsCallback = callback;
    friendsErrorCallback = errorCallback;
    if (friends)
        callback(*friends);
    else
        Start(LoadFriends(login));
}

Task FacebookManager::LoadFriends(int forLogin) {
    state = FacebookManagerState::RETRIEVING_FRIENDS;
    Reply answer = co_await Ask("/me/friends");
    if (login != forLogin)
        co_return;
    if (answer.error.empty() && !answer.value["data"].IsList())
        answer.error = "Response Wrong Format";
    if (!answer.error.empty()) {
        state = FacebookManagerState::INITIALIZED;
        friendsErrorCallback(answer.error);
        co_return;
    }
    std::vector<FacebookUser> found;
    for (const Value& one : answer.value["data"].Items())
        found.push_back({one["id"].TextOr(""), one["name"].TextOr(""), nullptr});
    for (FacebookUser& user : found) {
        user.Photo = co_await FetchPicture(GetPictureURL(user.ID, PICTURE_SIZE, PICTURE_SIZE));
        if (login != forLogin)
            co_return;
    }
    found.push_back({GetUserId(), GetUserName(), profileTexture});
    friends = std::move(found);
    state = FacebookManagerState::INITIALIZED;
    friendsCallback(*friends);
}

void FacebookManager::InviteFriends(Callback<> callback) {
    if (!IsLoggedIn())
        callback();
    else
        Network().Invite(App::Current().TextOf("ID_FB_INVITE_MSG"),
                         Bind([callback] { callback(); }));
}

// --- Events

void FacebookManager::LogFacebookEvent(const std::string& eventName,
                                       const std::optional<std::string>& description, int level,
                                       bool success, std::optional<float> valueToSum) {
    if (!HasConsent())
        return;
    Value parameters = Value::Object({{"fb_success", success ? 1 : 0}});
    if (description)
        parameters.Set("fb_description", *description);
    if (level >= 0)
        parameters.Set("fb_level", level);
    Network().LogEvent(eventName, valueToSum, parameters);
}

void FacebookManager::LogCompletedTutorialEvent() {
    if (HasConsent())
        Network().LogEvent("fb_mobile_tutorial_completion", {}, Value::Object({{"fb_success", 1}}));
}

void FacebookManager::PurchaseMadeAnalytics(float amountSpent, const std::string& currencyISO,
                                            const std::optional<std::string>& iapName) {
    if (currencyISO.empty() || !HasConsent())
        return;
    Value parameters = Value::Object();
    if (iapName)
        parameters.Set("IAPName", *iapName);
    if (const std::optional<int> level = PlayerSide::Level())
        parameters.Set("XPLevel", *level);
    Network().LogPurchase(amountSpent, currencyISO, parameters);
}

} // namespace Kwy
