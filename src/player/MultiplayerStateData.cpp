#include "player/MultiplayerStateData.h"

#include "data/GameDataManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "team/TeamData.h"

namespace Kwy {

void MultiplayerStateData::SetSelectedTeam(int selectedTeamId, bool forClanEvent) {
    const auto& teams = GameDataManager::Instance().PlayerStateData().TeamDataList;
    if (teams.empty())
        return;
    const bool isUsable = selectedTeamId >= 0 && selectedTeamId < int(teams.size()) &&
                          selectedTeamId <= PlayerInventory::Instance().LastUnlockedTeamSlot();
    SelectedTeam = TeamData::Create(nullptr, true, true,
                                    teams[isUsable ? selectedTeamId : 0]->GetCyclistIdsArray());
}

Value MultiplayerStateData::Save(bool nested) const {
    Value record = events.IsObject() ? events : Value::Object();
    record.Set("Timestamp", Timestamp ? Value(*Timestamp) : Value());
    record.Set("SelectedTeam", std::to_string(SelectedTeamNumber));
    return record;
}

void MultiplayerStateData::Load(const Value& record) {
    events = record;
    if (record["Timestamp"].IsText())
        Timestamp = record["Timestamp"].Text();
    SelectedTeamNumber = record["SelectedTeam"].IntOr(SelectedTeamNumber);
}

} // namespace Kwy
