#include "modules/camp/RequirementRow.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "modules/camp/CampEntryPoint.h"
#include "modules/camp/ItemListElement.h"
#include "modules/camp/UpgradeViewData.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

using namespace CampBuilder;

bool ShowRequirement(Object& row, const std::string& label) {
    const InventoryItemPtr item = TheCamp() && !label.empty() ? GetRequirementItem(label) : nullptr;
    const bool isMissing = item && item->IsMissing;
    row.SetActive(isMissing);
    if (isMissing)
        row.Get<ItemListElement>()->Setup(
            *item, App::Current().Runner().Bind([label, row = Ref<Object>(&row)] {
                if (AbstractModalController* popup =
                        row ? row->FindAbove<AbstractModalController>() : nullptr)
                    popup->Close();
                GoToCamp(label);
            }));
    return isMissing;
}

} // namespace Kwy
