#include "components/commands/cut_commands.h"

#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/records/part.h"

using namespace component;

int ucmd_create_fitting(int part, std::span<const Vector_c> plane) {
    return plane.size() == 3 ? models().CreateFitting(part, plane.data()) : 0;
}
int ucmd_create_line_cut(int part, std::span<const Vector_c> plane) {
    return plane.size() == 3 ? models().CreateLineCut(part, plane.data()) : 0;
}

int ucmd_create_part_cut(int part, int cutter, int type) {
    return models().CutPartWithPart(part, cutter, type == DB_ADDMATERIAL || type == DB_WELD_CUT ? type : DB_ANTIMATERIAL);
}

int ucmd_select_fitting(int id, qz_fitting_t& out) {
    const std::optional<db_cut_s> cut = ucmdRead<db_cut_s>(id);
    if (!cut || cut->type != DB_FITTING || ucmdIsHidden(id)) return ucmdFailed("ucmd_select_fitting");
    out.Set(out.id, id);
    out.Set(out.type, cut->type);
    out.Set(out.part, cut->part);
    out.Set(out.phase, cut->phase);
    for (size_t i = 0; i < 3; ++i) out.Set(out.points[i], cut->p[i]);
    return 1;
}

int ucmdCombineMember(int first, int second) { return models().CheckCombine(first, second) == 4 ? 0 : models().Combine(first, second); }
int ucmdSplitMember(int id, const Vector_c& at) { return ucmdIsValid(at) ? models().Split(id, at) : 0; }

RPC_COMMAND(ucmd_create_fitting);
RPC_COMMAND(ucmd_create_line_cut);
RPC_COMMAND(ucmd_create_part_cut);
RPC_COMMAND(ucmd_select_fitting);
RPC_COMMAND(ucmdCombineMember);
RPC_COMMAND(ucmdSplitMember);
