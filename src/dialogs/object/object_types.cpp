/*
 * Maps names of object types to the model library's class handles, and interrupts a running
 * command when it makes objects of a given type. Handles once found stay in a cache for the life
 * of the program. The interruption doesn't use them: it compares type names through a table of its
 * own.
 */
#include "dialogs/object/object_types.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>

#include "corpa/records/object.h"
#include "dialogs/object/rebar_dialogs.h"
#include "fenestra/commands.h"
#include "model/operations/common_objects.h"
#include "model/operations/interaction.h"

namespace {

// One type may have several names here: DB_REBAR matches groups, meshes and strands alike, so the
// pair is searched for, not the type alone.
constexpr std::pair<int, std::string_view> typeNames[] = {{DB_REBAR, "CoRebar.Group"},
                                                          {DB_REBAR, "CoRebar.Mesh"},
                                                          {DB_REBAR, "CoRebar.Strand"},
                                                          {DB_POINT_LOAD, "loadm_pointload"},
                                                          {DB_LINE_LOAD, "loadm_lineload"},
                                                          {DB_AREA_LOAD, "loadm_areaload"},
                                                          {DB_UNIFORM_LOAD, "loadm_uniformload"},
                                                          {DB_TEMPERATURE_LOAD, "loadm_temperatureload"},
                                                          {DB_REBAR_SPLICE, "CoRebarSplice"}};

}  // namespace

const model::objects::Class_s* diaGetObjectTypeHandle(const char* typeName) {
    static std::map<std::string, const model::objects::Class_s*> known;
    std::string name = typeName ? typeName : "";
    if (name == "CoRebar.Mesh") {  // before the cache is asked: the kind may have changed
        constexpr std::array kinds{"", ".Rectangle", ".Polygon", ".Bent"};
        // Kind 2 gives "CoRebar.Mesh.Polygon"; kind 0 adds nothing. A negative kind becomes a huge
        // size_t, fails the test and leaves the name as it is.
        if (const size_t kind = diaGetRebarMeshKind(); kind < kinds.size()) name += kinds[kind];
    }
    if (const auto found = known.find(name); found != known.end()) return found->second;
    const model::objects::Class_s* const handle = model::objects::ClassNamed(name);
    // A failed lookup is not kept, so the same name is asked for again next time.
    if (handle) known.emplace(name, handle);
    return handle;
}

bool diaInterruptCommandOnOwnType(int objectType, std::initializer_list<std::string_view> commands) {
    const char* const running = das_getcommandname();
    if (!running || std::ranges::find(commands, running) == commands.end()) return false;
    const std::string made = commonObjectTypeName();
    if (made.empty()) return false;
    if (std::ranges::count(typeNames, std::pair<int, std::string_view>(objectType, made))) {
        ResetInteractiveState();
        das_sendmessage("INTERRUPT");
    }
    // Also true when the command makes another type and was left running.
    return true;
}
