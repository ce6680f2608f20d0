#include "base/Texts.h"
#include "localbackend/Call.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"

// The catalogue as clients read it, one resource or one page at a time.
namespace Kwy::LocalBackend {

namespace {

const Listing RESOURCES{"resources",
                        "json, path",
                        {{"id", "id"},
                         {"description", "description"},
                         {"label", "label"},
                         {"creation_time", "updated", FieldKind::DATE},
                         {"update_time", "updated", FieldKind::DATE},
                         {"resource_type", "type"},
                         {"path", "path"},
                         {"mimetype", "mimetype"},
                         {"version", "version", FieldKind::NUMBER}},
                        PROPERTY_IN_COLUMN};

std::string FindResources(Call& call, std::string_view condition, const Cells& cells) {
    ListText resources;
    for (Rows resource = call.query.Find(call.db, RESOURCES, condition, cells); resource.Next();)
        resources.Add(resource.Text(1).empty()
                          ? resource.Text(0)
                          : ReplaceAll(resource.Text(0), "{address}", call.address));
    return resources.Text();
}

} // namespace

static std::string ShowResource(Call& call) {
    return FindResources(call, "label = ?", {call.Path("label")});
}

static std::string ListResources(Call& call) {
    return FindResources(call, "1", {});
}

static const Routes RESOURCES_ROUTES{
    {"GET", "/resources/{application}/{label}", EVERYBODY, SHOWN, ShowResource},
    {"GET", "/resources/{application}", EVERY_SESSION, SHOWN, ListResources},
};

} // namespace Kwy::LocalBackend
