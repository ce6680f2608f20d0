#pragma once

#include "StartedGame.h"
#include "engine/Phone.h"

#include <memory>

namespace Kwy {

// There is always a video, and whoever taps has watched it to its end.
struct ReadyAds : Ads {
    explicit ReadyAds(const Ads& before) : Ads(before) {} // whoever listens goes on listening
    void Start(const std::string&) override {}
    void ShowBanner(bool) override {}
    bool IsVideoReady() override { return true; }
    void ShowVideo(const std::string&) override { isWatched ? rewarded.Raise() : closed.Raise(); }
    void SetPaused(bool) override {}
    void SetConsent(bool) override {}
    void SetDoNotSell(bool) override {}
    bool isWatched = true;
};

inline std::shared_ptr<ReadyAds> GiveVideos(StartedGame& game) {
    const auto ads = std::make_shared<ReadyAds>(*game.Phone().ads);
    game.Phone().ads = ads;
    return ads;
}

} // namespace Kwy
