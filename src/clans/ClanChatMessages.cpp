#include "clans/ClanChatMessages.h"

#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanChatMessages);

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
        message.style.markup = data.IsIAP;
        message.text = data.IsIAP ? OnlyColors(data.Message) : data.Message;
        purchaseIcon->SetActive(data.IsIAP);
        timeAgo.text = Helpers::GetTimeAgoString(ServerTime::UtcNow() - data.CreationTime);
        const float head = title.Width() + timeAgo.Width() + 60;
        const float width =
            std::clamp(std::max(message.Width(), head) + SIDES, 320.0f, WIDEST_BUBBLE);
        message.object->SetSize({width - SIDES, 2000}); // the text may become as high as it needs
        const float height = message.Layout().Size().y;
        message.object->SetSize({width - SIDES, height});
        bubble.SetSize({width, height + HEAD + FOOT});
        object->SetSize({object->Size().x, height + HEAD + FOOT});
    }

protected:
    void Wire(Wiring& w) override { WIRE(ownBubble, otherBubble, purchaseIcon); }

private:
    // Any player can send such a message, and other tags could break the layout of the list.
    static std::string OnlyColors(const std::string& text) {
        std::string plain = EscapeMarkup(text);
        for (const char* tag : {"color=", "/color>"})
            plain = ReplaceAll(plain, EscapeMarkup("<") + tag, std::string("<") + tag);
        return plain;
    }

    Ref<Object> ownBubble, otherBubble, purchaseIcon;
};
REGISTER_COMPONENT(ClanChatMessageView);

} // namespace

void ClanChatMessages::Wire(Wiring& w) {
    WIRE(PostMessage, typingRoom, scroll, messagesListParent, messageTemplate, status);
}

void ClanChatMessages::OnCreate() {
    PostMessage->limit = ClanConstants::CHAT_MAX_MESSAGE_LENGTH;
    WhenEntered(*PostMessage, Bind([this] { Post(PostMessage->text); }));
    placeOfInput = PostMessage->object->GetPlace();
}

// A phone's keyboard covers the lower half of the screen, so the input field moves up while the
// player types.
void ClanChatMessages::OnUpdate() {
    const bool isTyping = PostMessage->HasFocus();
    if (std::exchange(wasTyping, isTyping) != isTyping)
        PostMessage->object->SetPlace(isTyping ? typingRoom->GetPlace() : placeOfInput);
}

void ClanChatMessages::Read(bool useCache) {
    if (messages.empty())
        status->Wait(Bind([this] { Read(true); }));
    ClanContext::Current().ChatService->GetData(
        useCache, Bind([this](std::optional<IClanChatService::Messages> received) {
            if (received) {
                status->Clear();
                messages = std::move(*received);
                Show();
            } else if (messages.empty()) {
                status->Say("ID_CLANS_ERROR_SERVER_GETTING_CHAT_HISTORY",
                            Bind([this] { Read(true); }));
            }
        }));
}

void ClanChatMessages::Show() {
    for (std::size_t i = 0; i < messages.size(); ++i) {
        if (i >= pool.size())
            pool.push_back(&messageTemplate.Make(*messagesListParent));
        pool[i]->SetActive(true);
        pool[i]->Get<ClanChatMessageView>()->SetData(messages[i]);
    }
    for (std::size_t i = messages.size(); i < pool.size(); ++i)
        pool[i]->SetActive(false);
    if (IsActive())
        Start(ScrollToTheEnd());
}

Task ClanChatMessages::ScrollToTheEnd() {
    co_await NextFrame(); // the new rows get their positions in this frame
    scroll->SetNormalisedPosition({0, 0});
}

// If a message can't be sent, it stays in the input field.
void ClanChatMessages::Post(const std::string& text, bool forIAPMade) {
    if (Trim(text).empty() || !PostMessage->interactable)
        return;
    PostMessage->interactable = false;
    const auto stored = Bind([this, forIAPMade](bool success) {
        PostMessage->interactable = true;
        if (!success) {
            ClanMembership::LookUp(); // the player may have been removed
            return;
        }
        if (!forIAPMade) // otherwise a message that he is typing would be lost
            PostMessage->text.clear();
        Read(false);
    });
    ClanContext::Current().ChatService->SetNewMessage(text, stored, forIAPMade);
}

void ClanChatMessages::PostIAPMadeMessage() {
    const std::string team = EscapeMarkup(PlayerProfile::Instance().UniqueTeamName());
    Post(Localized("ID_CLUBMATE_MADE_IAP", {"<color=#FFD906>" + team + "</color>"}), true);
}

void ClanChatMessages::Forget() {
    messages.clear();
    Show();
}

} // namespace Kwy
