/*
 * Small helpers behind the commands: they write records, look up the profile catalog and screen
 * the coordinates that callers send.
 */
#include "components/commands/library_access.h"

#include <cmath>
#include <cstdio>
#include <memory>

#include "corpa/records/crud.h"
#include "indexa/catalogs.h"

bool ucmdWrite(const model::store::Record_s& record) {
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud->Update(record);
}

bool ucmdIsHidden(int id) { return models().IsFilterOn() && models().IsHidden(id); }

int ucmdFailed(const char* command) {
    std::printf("%s failed\n", command);
    return 0;
}

catalogs::ProfileManager_i* ucmdProfiles() { return catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// A NaN fails the comparison just as an infinity does, so one test refuses both; 1e11 itself is
// refused too.
bool ucmdIsValid(double value) { return std::abs(value) < 1e11; }
bool ucmdIsValid(const Vector_c& p) { return ucmdIsValid(p.x) && ucmdIsValid(p.y) && ucmdIsValid(p.z); }

// An empty span passes, so a caller that needs points must count them itself.
bool ucmdAreValid(std::span<const Vector_c> points) {
    return std::ranges::all_of(points, [](const Vector_c& p) { return ucmdIsValid(p); });
}
