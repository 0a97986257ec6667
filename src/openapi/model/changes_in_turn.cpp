/*
 * Lets connections wait while a program changes parts one after the other. Each change runs under
 * a postponement and raises a flag; the first later call whose name is not on the list of changes
 * lowers the flag and opens a change bracket, at whose end the waiting connections are built.
 */
#include "openapi/model/changes_in_turn.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "base/model_library.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/what_lies_on.h"

namespace {

bool areWaiting = false;

// What a program calls for one part after the other, and what tells nothing of connections. Those that may tell of them see to it
// themselves.
bool isOfChanges(std::string_view call) {
    constexpr std::string_view calls[] = {"dotExportModifyPart",          "dotExportSelectPart",       "dotExportManipulateObject",
                                          "dotExportSetProperty",         "dotExportGetProperties",    "dotExportGetProperty",
                                          "dotExportSelectAssembly",      "dotExportEnumerateObjects", "dotExportGetDotType",
                                          "dotExportGetIdentifierByGUID", "dotExportGetObjectPhase",   "dotExportGetFatherComponent"};
    return std::ranges::find(calls, call) != std::end(calls);
}

}  // namespace

int dotChangeInTurn(const std::function<int()>& change) {
    const model::objects::Postponed_c untilAskedFor;
    areWaiting = true;
    return change();
}

void dotBuildWaitingConnections(const char* call) {
    if (!areWaiting || isOfChanges(call)) return;
    // Lowered before the bracket, so that a call arriving during the building finds nothing
    // waiting. Without an open model the flag goes down too, and nothing is built.
    areWaiting = false;
    using model::objects::MovedByProgram_c;
    const MovedByProgram_c byProgram(call == std::string_view("dotExportCommitChanges") ? MovedByProgram_c::All : MovedByProgram_c::SoFar);
    if (models().IsModelOpen()) const model::ChangeBracket theyAreBuiltAtItsEnd;
}
