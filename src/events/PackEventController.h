#pragma once

#include "events/PointsEventWindow.h"

#include <cstdint>

namespace Kwy {

// The window of a hunt. After a race it also shows the other teams, and the points of each place.
class PackEventController : public PointsEventWindow {
public:
    // Shows the picture of the stage's road, and the icon of its kind.
    static void LoadCorrectBackgroundImage(const Ref<Image>& image, std::int64_t etapeId);
    static constexpr const char* LOGOS = "logos-default-gfx"; // the bundle with its logo
    static void SetCorrectEtapeType(const Ref<Image>& image, std::int64_t etapeId);

protected:
    void Wire(Wiring& w) override;
    void Setup() override;
    std::string_view Section() const override;
    Event ShownEvent() const override;
    void ShowPacks(PackEventPacksView& packs) override;
    void ShowWon(PackEventPackView& pack) override;
    void Claim(EventRecord& record, Callback<void(bool)> callback) override;

private:
    void ShowResults();
    Task ShowRow(float share); // scrolls to this share of the list
    void ContinueFromResultsTapped();

    Ref<Object> resultsScreen, rankingRowsInstantiationParent, iconInsteadOfLogo;
    Ref<PackEventPacksView> resultPacks;
    Ref<Text> eventDescriptionLabel;
    Ref<Image> head, logo, backgroundImage, etapeType;
    Template rankingRowTemplate;
    TaskHandle showingOwnRow;
};

} // namespace Kwy
