#pragma once

#include "StartedGame.h"
#include "engine/Phone.h"

#include <memory>

namespace Kwy {

// There is always a video, and the player watches it to its end if `isWatched`.
struct ReadyAds : Ads {
    explicit ReadyAds(const Ads& before) : Ads(before) {} // keeps the listeners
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
