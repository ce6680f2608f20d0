#pragma once

#include "clans/ClanTypes.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The members of a clan with their fans; a tap on one tells more of him.
class ClanMemberListController : public Component {
public:
    void SetData(ClanInfoPtr clan);
    Callback<void(const ClanMemberInfo&)> KickOut; // for the owner's buttons; none hides them

protected:
    void Wire(Wiring& w) override;

private:
    Object& Row(std::size_t number);

    Color ownColor, plainColor; // for the texts of the own row and of others
    Ref<Object> rows;
    Template rowTemplate;
    std::vector<Ref<Object>> made;
};

} // namespace Kwy
