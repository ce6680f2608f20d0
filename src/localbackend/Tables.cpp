#include "localbackend/Tables.h"

namespace Kwy::LocalBackend {

static std::string& Schema() {
    static std::string schema;
    return schema;
}

Tables::Tables(const char* schema) {
    Schema() += schema;
}

const DatabaseForm& Tables::Form() {
    static const DatabaseForm form = {"The backend", 0x4b575931, 2, Schema().c_str()};
    return form;
}

} // namespace Kwy::LocalBackend
