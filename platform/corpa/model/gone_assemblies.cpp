/*
 * Notes in one text of the model in which run a mark last went over to another shape, and since
 * which run a number is carried by nothing.
 */
#include "corpa/model/gone_assemblies.h"

#include <iomanip>
#include <sstream>

#include "corpa/model/rows.h"
#include "corpa/model/state.h"

namespace model {

namespace {
constexpr const char* noted = "numbered_gone_assemblies";
}

GoneAssemblies_c::GoneAssemblies_c() {
    std::istringstream in(metaText(noted));
    in >> change;
    std::string kind, name;
    for (int since = 0; in >> kind >> std::quoted(name) >> since;) (kind == "part" ? changed : gone)[name] = since;
}

// The same run counts too: gone in 3 and changed in 3 gives true, changed last in 2 gives false.
bool GoneAssemblies_c::HeldAnother(const std::string& number, const std::string& markOfPart) const {
    const auto since = gone.find(number), last = changed.find(markOfPart);
    return since != gone.end() && last != changed.end() && last->second >= since->second;
}

void GoneAssemblies_c::Store() const {
    std::ostringstream out;
    out << change;
    for (const auto& [name, last] : changed) out << " part " << std::quoted(name) << ' ' << last;
    for (const auto& [name, since] : gone) out << " gone " << std::quoted(name) << ' ' << since;
    // Until a first change there is nothing worth noting.
    if (change && out.str() != metaText(noted)) db().SetMeta(noted, out.str());
}

}  // namespace model
