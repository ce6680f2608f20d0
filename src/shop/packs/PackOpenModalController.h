#pragma once

#include "shop/packs/ShopPackReward.h"
#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

namespace Kwy {

class RiderPicture;
class ShopPackRewardCardView;

// Shows what was in a pack, in front of the player's fans. He turns the cards one by one. Of ten
// riders or bikes three are shown at a time, and turn by themselves. Open it first, then fill it.
class PackOpenModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "PackOpenModal";
    void setData(const std::string& name, LeagueCategory rarityId, ShopPackReward packReward,
                 bool buy10 = false, int rewardIndex = 0);
    void Open() override;
    void Close() override; // or shows the next cards

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void OnRewardCardClick();
    void Present(); // shows the new rider
    void ShowLine(std::string line);

    Ref<Text> Title, Content;
    Ref<Image> titlePlate;
    Ref<Object> message;
    std::vector<Ref<Object>> balloons;
    std::vector<Ref<ShopPackRewardCardView>> rewardCards;
    std::vector<Ref<RiderPicture>> riders;       // the team's riders, who greet the new one
    std::vector<Color> plateColors, titleColors; // by rarity
    ShopPackReward packReward;
    std::string visibleContent; // the whole line, which Content shows letter by letter
    std::size_t typed = 0;      // how many letters it shows already
    LeagueCategory leagueCyclistReceived = LeagueCategory::BRONZE;
    Callback<> confirmCallbackAdditional; // used while there are more cards to show
};

} // namespace Kwy
