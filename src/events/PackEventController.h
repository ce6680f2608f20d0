#pragma once

#include "events/PointsEventWindow.h"

#include <cstdint>

namespace Kwy {

// The window of a hunt. After a race it also shows who else was there, and what each place is
// worth.
class PackEventController : public PointsEventWindow {
public:
    // The picture of the road that an event rides on, and the sign of its kind.
    static void LoadCorrectBackgroundImage(const Ref<Image>& image, std::int64_t etapeId);
    static constexpr const char* LOGOS = "logos-default-gfx"; // where its logo is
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
    Task ShowRow(float share); // of the way down the list
    void ContinueFromResultsTapped();

    Ref<Object> resultsScreen, rankingRowsInstantiationParent, iconInsteadOfLogo;
    Ref<PackEventPacksView> resultPacks;
    Ref<Text> eventDescriptionLabel;
    Ref<Image> head, logo, backgroundImage, etapeType;
    Template rankingRowTemplate;
    TaskHandle showingOwnRow;
};

} // namespace Kwy
