#include "base/Clock.h"
#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "runtime/Helpers.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

#include <algorithm>

// The player's clan at home: who it is, and what its members say.
namespace Kwy {

namespace {

constexpr float WIDEST_BUBBLE = 1040, SIDES = 96, HEAD = 80, FOOT = 26;

class ClanChatMessageView : public Component {
public:
    // A bubble is as large as its text.
    void SetData(const ClanChatMessageData& data) {
        const bool isPlain = data.Member.empty() || data.IsIAP;
        ownBubble->SetActive(data.IsMine && !isPlain);
        otherBubble->SetActive(!data.IsMine || isPlain);
        Object& bubble = data.IsMine && !isPlain ? *ownBubble : *otherBubble;
        Text& title = Part<Text>(bubble, "title");
        Text& message = Part<Text>(bubble, "message");
        Text& timeAgo = Part<Text>(bubble, "timeAgo");
        title.text = isPlain ? "" : data.IsMine ? Localized("ID_CLANS_YOU") : data.Member;
        message.text = data.Message;
        timeAgo.text = Ago(data.CreationTime);
        const float head = title.Width() + timeAgo.Width() + 60;
        const float width =
            std::clamp(std::max(message.Width(), head) + SIDES, 320.0f, WIDEST_BUBBLE);
        message.object->SetSize({width - SIDES, 2000}); // as high as it likes
        const float height = message.Layout().Size().y;
        message.object->SetSize({width - SIDES, height});
        bubble.SetSize({width, height + HEAD + FOOT});
        object->SetSize({object->Size().x, height + HEAD + FOOT});
    }

protected:
    void Wire(Wiring& w) override {
        w("ownBubble", ownBubble);
        w("otherBubble", otherBubble);
    }

private:
    static std::string Ago(DateTime when) {
        const TimeSpan since = std::max(TimeSpan(), DeviceClock::UtcNow() - when);
        const auto text = [](int count, const char* unit) {
            return fmt::format("{} {}", count, Localized(unit));
        };
        const std::string time = since.TotalHours() < 1  ? text(since.Minutes(), "ID_CLANS_MINUTES")
                                 : since.TotalDays() < 1 ? text(since.Hours(), "ID_CLANS_HOURS")
                                                         : text(since.Days(), "ID_CLANS_DAYS");
        return ReplaceAll(Localized("ID_CLAN_AGO"), "{1}", time);
    }

    Ref<Object> ownBubble, otherBubble;
};
REGISTER_COMPONENT(ClanChatMessageView);

class ClanChatController : public Component {
protected:
    void Wire(Wiring& w) override {
        w("ClanLogoView", ClanLogoView);
        w("ClanName", ClanName);
        w("ClanDescription", ClanDescription);
        w("TrophiesCount", TrophiesCount);
        w("flag", flag);
        w("ClanLocation", ClanLocation);
        w("PostMessage", PostMessage);
        w("typingRoom", typingRoom);
        w("scroll", scroll);
        w("messagesListParent", messagesListParent);
        w("messageTemplate", messageTemplate);
        w("status", status);
        w("header", header);
        w.Action("Leave", &ClanChatController::AskWhetherToLeave);
    }

    void OnCreate() override {
        PostMessage->limit = ClanConstants::CHAT_MAX_MESSAGE_LENGTH;
        WhenEntered(*PostMessage, Bind([this] { Post(PostMessage->text); }));
        placeOfInput = PostMessage->object->GetPlace();
    }

    void OnEnable() override { Load(); }

    // A phone's keyboard covers the lower half, so the field moves up while somebody types.
    void OnUpdate() override {
        const bool isTyping = PostMessage->HasFocus();
        if (std::exchange(wasTyping, isTyping) == isTyping)
            return;
        PostMessage->object->SetPlace(isTyping ? typingRoom->GetPlace() : placeOfInput);
    }

private:
    void Load() {
        if (const ClanInfoPtr seen = ClanMembership::LastSeen().info)
            ShowHeader(*seen);
        else
            header->SetActive(false);
        if (!header->IsActive() || messages.empty())
            status->Wait(Bind([this] { Load(); }));
        if (ClanMembership::LastSeen().info) {
            ReadMessages(true);
            return;
        }
        status->LookUpClan(Bind([this] {
                               ShowHeader(*ClanMembership::LastSeen().info);
                               ReadMessages(true);
                           }),
                           Bind([this] { Load(); }));
    }

    void ShowHeader(const ClanInfo& clan) {
        header->SetActive(true);
        ClanLogoView->Show(clan.Info.LogoID);
        ClanName->text = clan.Info.ClanName;
        ClanDescription->text = clan.Info.Description;
        TrophiesCount->text = std::to_string(clan.Info.RequiredTrophies);
        const Location& location = FindLocation(clan.Info.LocationID);
        ShowFlag(flag, location.name);
        ClanLocation->text = Helpers::GetLocalizedNationality(location.name);
    }

    void ReadMessages(bool useCache) {
        ClanContext::Current().ChatService->GetData(
            useCache, Bind([this](std::optional<IClanChatService::Messages> received) {
                if (received) {
                    status->Clear();
                    messages = std::move(*received);
                    ShowMessages();
                } else if (messages.empty()) {
                    status->Say("ID_CLANS_ERROR_SERVER_GETTING_CHAT_HISTORY",
                                Bind([this] { Load(); }));
                }
            }));
    }

    void ShowMessages() {
        for (std::size_t i = 0; i < messages.size(); ++i) {
            if (i >= pool.size())
                pool.push_back(
                    messageTemplate.Make(*messagesListParent).Get<ClanChatMessageView>());
            pool[i]->object->SetActive(true);
            pool[i]->SetData(messages[i]);
        }
        for (std::size_t i = messages.size(); i < pool.size(); ++i)
            pool[i]->object->SetActive(false);
        if (IsActive())
            Start(ScrollToTheEnd());
    }

    Task ScrollToTheEnd() {
        co_await NextFrame(); // the new rows have their places by then
        scroll->SetNormalisedPosition({0, 0});
    }

    // A line that is lost stays in the field, ready to be sent again.
    void Post(std::string text) {
        if (Trim(text).empty() || !PostMessage->interactable)
            return;
        PostMessage->interactable = false;
        ClanContext::Current().ChatService->SetNewMessage(text, Bind([this](bool success) {
                                                              PostMessage->interactable = true;
                                                              if (!success) {
                                                                  // perhaps he was removed
                                                                  ClanMembership::LookUp();
                                                                  return;
                                                              }
                                                              PostMessage->text.clear();
                                                              ReadMessages(false);
                                                          }));
    }

    // Leaving

    void AskWhetherToLeave() {
        const Ref<ScreenManager> screens = ScreenManager::Instance();
        if (const auto popup = screens ? screens->ConfirmModal() : nullptr)
            popup->Setup(Localized("ID_CLAN_LEAVE_TITLE"), Localized("ID_CLAN_LEAVE_QUESTION"),
                         Localized("ID_CLANS_DETAIL_LEAVE"), Localized("ID_CLAN_STAY"),
                         Bind([this](bool leaves) {
                             if (leaves)
                                 Leave();
                         }));
    }

    void Leave() {
        Helpers::ShowWaitingPopup(true);
        ClanContext::Current().PlayerInfoGetter->CurrentPlayerLeavesClan(Bind([this](bool success) {
            Helpers::ShowWaitingPopup(false);
            if (!success)
                return;
            messages.clear();
            ClanSystem::LoadView(ClanView::List);
        }));
    }

    Ref<ClanBadge> ClanLogoView;
    Ref<Text> ClanName, ClanDescription, TrophiesCount, ClanLocation;
    Ref<Image> flag;
    Ref<InputField> PostMessage;
    Ref<Object> typingRoom, messagesListParent, header;
    Ref<ScrollView> scroll;
    Template messageTemplate;
    Ref<ClanStatus> status;
    Place placeOfInput;
    bool wasTyping = false;
    IClanChatService::Messages messages;
    std::vector<Ref<ClanChatMessageView>> pool;
};
REGISTER_COMPONENT(ClanChatController);

} // namespace

} // namespace Kwy
