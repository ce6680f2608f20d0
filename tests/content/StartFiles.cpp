#include "content/StartFiles.h"

#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/model/Resources.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Value.h"
#include "data/DownloadedSpreadsheetData.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "race/ai/NeuralNetwork.h"

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

constexpr const char* START_FILES = "kwy2016_start_files";
constexpr int AT_ONCE = 16; // downloads

Task ReadStartUpPack(ErrorPtr& failure) {
    const auto pack = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
        Registry::FileResourceRequestFactory.Shared(),
        Registry::ExternalDownloadRequestFactory.Shared(), Registry::ProtocolSerializer.Shared(),
        WebAddress::Parse(Registry::PlatformURL()).scheme, Registry::FileStore.Shared());
    co_await pack->Initialize();
    *OrbituneManager::ResourcesInitializer = pack;
    failure = pack->Error();
}

TableDownload::~TableDownload() {
    for (TaskHandle& lane : lanes)
        lane.Stop();
}

Task TableDownload::Run() {
    failure = nullptr;
    DownloadedSpreadsheetData::BeginDownload();
    const Value files = co_await Bring(START_FILES);
    if (failure)
        co_return;
    for (const Value& file : files.Items())
        if (file["Type"].TextOr("") == "Spreadsheet")
            labels.push_back(file["FileName"].TextOr(""));
    lanes.resize(AT_ONCE);
    for (TaskHandle& lane : lanes)
        App::Current().Runner().Start(lane, BringNext());
    for (const Value& file : files.Items())
        if (file["Type"].TextOr("") == "AINetwork" && !failure)
            co_await BringNetwork(file["FileName"].TextOr(""));
    for (const TaskHandle& lane : lanes)
        co_await lane;
    if (!failure) {
        DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
        DownloadedNetworkData::SetNeuralNetworksLoaded(true);
    }
}

Task TableDownload::BringNext() {
    while (!labels.empty() && !failure) {
        const std::string label = std::move(labels.back());
        labels.pop_back();
        Value rows = co_await Bring(label);
        if (!rows.IsNone())
            DownloadedSpreadsheetData::SaveSpreadsheet(label, std::move(rows));
    }
}

// Computer leaders also ride without their network, so a broken one doesn't stop the start.
Task TableDownload::BringNetwork(std::string label) {
    const std::string bytes = co_await Download(label);
    if (failure)
        co_return;
    try {
        DownloadedNetworkData::SaveNeuralNetwork(label,
                                                 EgReader::LoadNeuralNetwork(DecodeText(bytes)));
    } catch (const Error& error) {
        Log::Error("TableDownload::BringNetwork - " + label + ": " + error.FullText());
    }
}

TaskOf<std::string> TableDownload::Download(std::string label) {
    const auto file =
        Registry::FileResourceRequestFactory().PrepareGetResourceByLabelRequest(label);
    co_await file->Send();
    if (file->Error()) {
        failure = file->Error();
        co_return "";
    }
    const auto download = Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(
        file->Result().Path.value_or(""));
    co_await download->Send();
    if (download->Error())
        failure = download->Error();
    co_return download->Result();
}

TaskOf<Value> TableDownload::Bring(std::string label) {
    std::string bytes = co_await Download(label);
    if (failure)
        co_return Value();
    const auto serializer = Registry::ProtocolSerializer.Shared();
    try {
        co_return co_await OnAnotherThread([serializer, bytes = std::move(bytes)] {
            return serializer->DeserializeMany(DecodeText(bytes));
        });
    } catch (const Error& error) {
        failure =
            std::make_shared<FormatError>("the table " + label + " cannot be read", error.Share());
        co_return Value();
    }
}

} // namespace Kwy
