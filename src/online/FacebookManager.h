#pragma once

#include "engine/Painter.h"
#include "runtime/Singleton.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

enum class FacebookManagerState {
    NOT_INITIALIZED,
    INITIALIZING,
    INITIALIZED,
    LOGGING_IN,
    LOGGING_OUT,
    RETRIEVING_FRIENDS
};

struct FacebookUser {
    std::string ID, Name;
    PicturePtr Photo; // may be none
};

// The social network as the game uses it: who the player is there, his friends, everybody's
// pictures, and the events that he allows it to know.
class FacebookManager : public Singleton<FacebookManager> {
public:
    void Init();
    void Resume(); // the game is back from the background

    void OnLoggedIn();
    bool IsLoggedIn() const { return userName.has_value(); }
    std::string GetUserName() const { return userName.value_or(""); }
    std::string GetUserId() const;
    std::string GetAccessToken() const;
    std::string GetAppId() const;
    PicturePtr GetProfilePicture() const { return profileTexture; }
    void Logout(Callback<> callback);
    void AccountSwitched();

    using LoadPictureCallback = Callback<void(PicturePtr)>;
    static std::string GetPictureURL(const std::string& facebookID, std::optional<int> width = {},
                                     std::optional<int> height = {},
                                     std::optional<std::string> type = {});
    void LoadPicture(const std::string& url, LoadPictureCallback callback);
    // Of any player, by the id in his profile. Needs no login.
    void LoadProfilePictureWithoutFacebookAPI(const std::string& facebookId,
                                              LoadPictureCallback callback);
    Task LoadProfilePictureData(std::string dataUrl, LoadPictureCallback callback);

    // The friends, and the player himself as the last one.
    void GetFriends(Callback<void(std::vector<FacebookUser>)> callback,
                    Callback<void(std::string)> errorCallback);
    void InviteFriends(Callback<> callback);

    // Only with the player's consent. A level below 0 is none.
    void LogFacebookEvent(const std::string& eventName,
                          const std::optional<std::string>& description = {}, int level = -1,
                          bool success = true, std::optional<float> valueToSum = {});
    void LogCompletedTutorialEvent();
    void PurchaseMadeAnalytics(float amountSpent, const std::string& currencyISO,
                               const std::optional<std::string>& iapName);

protected:
    void OnPause(bool paused) override;

private:
    void SetInit();
    void ForgetUser();
    Task LoadUser(int login);
    Task LoadUserPicture(int login);
    Task LoadFriends(int login);
    TaskOf<PicturePtr> FetchPicture(std::string url); // none after a failure

    FacebookManagerState state = FacebookManagerState::NOT_INITIALIZED;
    int login = 0; // rises with each login and logout, so that late answers are dropped
    std::optional<std::string> userName;
    PicturePtr profileTexture;
    std::optional<std::vector<FacebookUser>> friends;
    Callback<void(std::vector<FacebookUser>)> friendsCallback;
    Callback<void(std::string)> friendsErrorCallback;
};

} // namespace Kwy
