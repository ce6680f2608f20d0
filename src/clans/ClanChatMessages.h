#pragma once

#include "clans/ClanServices.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Object.h"

#include <string>
#include <vector>

namespace Kwy {

class ClanStatus;

// The chat of a clan, with the player's input field.
class ClanChatMessages : public Component {
public:
    void Read(bool useCache);
    void Forget(); // the player has joined another clan
    // Tells the clan that the player has bought something for all members.
    void PostIAPMadeMessage();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show();
    Task ScrollToTheEnd();
    void Post(const std::string& text, bool forIAPMade = false);

    Ref<InputField> PostMessage;
    Ref<Object> typingRoom, messagesListParent;
    Ref<ScrollView> scroll;
    Template messageTemplate;
    Ref<ClanStatus> status;
    Place placeOfInput;
    bool wasTyping = false;
    IClanChatService::Messages messages;
    std::vector<Ref<Object>> pool;
};

} // namespace Kwy
