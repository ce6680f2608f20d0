#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Value.h"
#include "data/Kinds.h"
#include "runtime/Singleton.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Image;
struct BoosterStaticData;

// A number of boosters of one kind, as rewards and offers contain them.
struct BoosterRewardData {
    Kwy::BoosterType BoosterType = Kwy::BoosterType::BOOSTER_TYPE_1_CANNONBALL;
    int Quantity = 0;

    Value SaveToJsonObject() const;
    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    // Anything but an object changes nothing.
    void LoadFromJsonObject(const Value& json);
    void LoadFromJson(std::string_view text);
};

// Called by OnBoosterChanged(): a callback made by Bind.
using BoosterListener = Callback<>;

// Buys and uses up boosters, and keeps the two that the player has chosen for his next race. Their
// numbers are in his inventory, the choice is in his profile.
class BoostersManager : public Singleton<BoostersManager> {
public:
    static constexpr int SLOTS = 2;

    void AddListener(BoosterListener listener) { listeners.Add(std::move(listener)); }
    void RemoveListener(const BoosterListener& listener) { listeners.Remove(listener); }
    void OnBoosterChanged() { listeners.Raise(); }

    int HowMany(BoosterType type) const; // of this kind the player has
    int GetTotalAmountOfBoosters() const;
    bool IsSelected(BoosterType type) const;
    void UnsellectBooster(BoosterType type); // without telling listeners

    // Sells boosters for cash, in one order. While an order has no answer, another tap does not buy
    // again; a later start finishes it.
    void GiveBoosters(BoosterType type, int amount, int hardCurrencyPriceToPay, Callback<> callback,
                      ErrorCallback errorCallback);
    void RemoveBoosterItem(BoosterType type); // the player has used it in a race

    static bool IsForSale(BoosterType type); // the catalogue has it
    // This many boosters, of as many different kinds as possible.
    static std::vector<BoosterRewardData> SelectNeededBoosters(int amountToSelect);
    static ItemsCollection
    GiveBoosters_AddToCollection(const std::vector<BoosterRewardData>& boosters,
                                 ItemsCollection collection = {});

private:
    Event<> listeners;
};

const BoosterStaticData* FindBoosterStaticData(BoosterType type);
void LoadCorrectIcon(Ref<Image> image, BoosterType type);    // does nothing for an empty slot
std::string DescriptionOf(const BoosterStaticData& booster); // with its figures
const char* NameOf(BoosterType type);                        // for analytics

} // namespace Kwy
