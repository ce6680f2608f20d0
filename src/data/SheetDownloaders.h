#pragma once

#include "online/OrbituneFileDownloader.h"

#include <string>
#include <vector>

namespace Kwy::ResourcesManagement::Loading {

// Downloads design tables and puts their rows where the loaders of the game find them.
class OrbituneSheetDownloader : public OrbituneFileDownloader {
protected:
    Task PostDownloading() override;
    virtual void ReadSpreadsheet(const std::string& label, const Value& rows);
    virtual bool IsStored() const { return true; }
};

// Downloads the table that says what else a start needs, and gives its lists to three other
// downloaders, which therefore begin later.
class OrbituneStartFilesSheetDownloader : public OrbituneSheetDownloader {
protected:
    void Wire(Wiring& w) override;
    void ReadSpreadsheet(const std::string& label, const Value& rows) override;
    bool IsStored() const override { return false; }

private:
    Ref<OrbituneFileDownloader> StaticDataDownloader, NetworkDataDownloader, AssetBundleDownloader;
};

} // namespace Kwy::ResourcesManagement::Loading
