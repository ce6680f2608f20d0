#pragma once

#include "runtime/Singleton.h"

namespace Kwy {

// What is set up once a run, and how much the device can show.
class Controller : public Singleton<Controller> {
public:
    // Sets up texts, tables and the quality. Call it before using them: only the first call does
    // anything. It is defined in app/startup, which knows all that is set up.
    void InitCheck();

    void SetFrameRate() const; // as many frames as the device shows well
    bool QualityHD() const { return qualityHD; }
    bool ShouldOptimizePerformance() const { return shouldOptimizePerformance; }

protected:
    void OnCreate() override { InitCheck(); }

private:
    void SetupQuality();

    bool isInitialized = false;
    bool qualityHD = false, shouldOptimizePerformance = true;
};

} // namespace Kwy
