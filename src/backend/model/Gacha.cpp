#include "backend/model/Gacha.h"

namespace Larkvane::Orbitune::Entities {

void DrawPrice::Members(Fields& f) {
    f.Number("draws", Draws);
    f.Object("price", Price);
}

void GachaRewardConfig::Members(Fields& f) {
    f.Number("weight", Weight);
    f.Text("item_label", ItemLabel);
    f.Number("quantity", Quantity);
    f.Number("quantity_max", QuantityMax);
    f.Number("quantity_min", QuantityMin);
}

void GachaConfig::Configuration::Members(Fields& f) {
    f.Date("available_since", AvailableSince);
    f.Date("available_to", AvailableTo);
    f.List("prices", Prices);
    f.List("rewards", Rewards);
}

void GachaConfig::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content);
}

void GachaRewardTransaction::GachaReward::Members(Fields& f) {
    f.Text("item_label", ItemLabel);
    f.Text("origin", Origin);
    f.Number("quantity", Quantity);
}

void GachaRewardTransaction::Details::Members(Fields& f) {
    f.List("rewards", Rewards);
    f.Text("user_data", UserData);
}

void GachaRewardTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities
