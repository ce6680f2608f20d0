#include "deeds/Deeds.h"

namespace Kwy {

static std::vector<DeedRow>& Rows() {
    static std::vector<DeedRow> rows;
    return rows;
}

DeedRows::DeedRows(std::initializer_list<DeedRow> rows) {
    Rows().insert(Rows().end(), rows);
}

const std::vector<DeedRow>& AllDeedRows() {
    return Rows();
}

void GiveMoney(DeedGame& game) {
    game.Give({{"C_SOFT", 50'000}, {"C_HARD", 500}});
}

} // namespace Kwy
