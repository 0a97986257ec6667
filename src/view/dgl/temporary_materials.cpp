/*
 * Gives drawn objects another colour and keeps their own colours in a map, by object and piece,
 * until they are put back. New colours are worked out from the kept ones and not from what is
 * shown, so one state can follow another without loss. Clearing recolours the object and drops its
 * entry; the deleting and forgetting functions drop entries and leave the view alone. A whole
 * object, piece 0, and single pieces of it can have entries at the same time.
 */
#include "view/dgl/temporary_materials.h"

#include <algorithm>
#include <limits>
#include <map>
#include <optional>
#include <utility>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "view/drawers/dr_handles.h"
#include "view/libio/highlight.h"
#include "view/scene/materials.h"
#include "view/scene/scene_tables.h"

namespace {

using Key_t = std::pair<int, int>;
struct Saved_s {
    std::map<Key_t, glColour_t> colours;  // by SubId and SubSubId of what is drawn
    bool isTwoSided = false;
};
std::map<Key_t, Saved_s> saved;  // by object and piece

// A live view into the map: erasing an entry makes iterators to it invalid, so callers that
// restore pieces ask for the range anew.
auto piecesOf(int id) {
    return std::ranges::subrange(saved.lower_bound({id, std::numeric_limits<int>::min()}),
                                 saved.upper_bound({id, std::numeric_limits<int>::max()}));
}

// States 4 and 10 keep the object's own red, green and blue; state 4 ignores the given opacity. An
// unknown state gives no colour, and apply then leaves every part as it is.
std::optional<glColour_t> colourOfState(int state, glColour_t own, int opacity) {
    switch (state) {
        case 1: return glColour_t{0, 10, 0, opacity};
        case 2: return glColour_t{10, 10, 0, opacity};
        case 3: return glColour_t{10, 0, 0, opacity};
        case 4: return glColour_t{own.red, own.green, own.blue, 3};
        case 5: return glColour_t{7, 7, 7, opacity};
        case 6: return glColour_t{10, 5, 0, opacity};
        case 7: return glColour_t{0, 0, 10, opacity};
        case 8: return glColour_t{5, 10, 10, opacity};
        case 9: return glColour_t{10, 0, 10, opacity};
        case 10: return glColour_t{own.red, own.green, own.blue, opacity};
    }
    qzAssert(false, "!\"Unknown temporary state.\"");
    return {};
}

// The first colour met for a part counts, even if it is drawn in several places. If a piece was
// made red and the whole is coloured next, the view reports red for it, but the earlier entry
// supplies the colour it had before.
Saved_s ownColours(int id, int sub) {
    Saved_s own{{}, cmContinuousMaterialInfo_c(id).IsValid()};
    glForEachPartColour(id, sub, 0, [&](const ObjectRow& row, GlLayerRow&, glColour_t colour) {
        if (row.SubSubId >= 0) own.colours.try_emplace({row.SubId, row.SubSubId}, colour);  // not what fills the gaps of broken lines
        return false;
    });
    // The whole may show a temporary colour already, or one of the pieces.
    for (const auto& [key, earlier] : piecesOf(id))
        for (const auto& [part, colour] : earlier.colours)
            if (own.colours.contains(part)) own.colours[part] = colour;
    return own;
}

// Parts without a kept colour, and those for which change gives none, stay untouched. The answer
// is false, with a report, when nothing was replaced.
template <class Change_t>
bool apply(Key_t key, const Saved_s& own, Change_t change) {
    io_highlight_object(key.first, false);
    const bool isReplaced = glRecolourObject(key.first, key.second, [&](const ObjectRow& row, bool& isTwoSided, glColour_t& colour) {
        const auto found = own.colours.find({row.SubId, row.SubSubId});
        const std::optional<glColour_t> wanted = found == own.colours.end() ? std::nullopt : change(found->second);
        if (wanted) {
            colour = *wanted;
            isTwoSided = own.isTwoSided;
        }
        return wanted.has_value();
    });
    return qzAssert(isReplaced, "Result && \"Setting a temporary material failed\"");
}

// The entry is taken out of the map first and lives on in the handle while it is applied. The
// answer tells whether there was an entry, not whether the recolouring worked.
bool restore(Key_t key) {
    const auto own = saved.extract(key);
    if (own) apply(key, own.mapped(), [](glColour_t colour) { return std::optional(colour); });
    return !own.empty();
}

}  // namespace

bool dglSetTemporaryMaterial(int id, int sub, int state, int opacity) {
    if (!qzAssert(models().dbGetObjectType(id), "!\"Initializing the material table failed or the object type is unknown\"")) return false;
    if (!glGetCurrentWorld()) return false;  // no 3-D view was opened
    drSetAfterDraw2dCallback([](int object, int piece) { dglClearTemporaryMaterial(object, piece); });
    // An existing entry is used again, so going from state 3 to 4 shows the object's own colour at
    // opacity 3 and not a pale red. The entry is stored only after the view was changed; a failed
    // first call leaves none behind.
    const auto found = saved.find({id, sub});
    const Saved_s own = found == saved.end() ? ownColours(id, sub) : found->second;
    if (own.colours.empty()) return false;  // no view shows it
    if (!apply({id, sub}, own, [=](glColour_t colour) { return colourOfState(state, colour, std::clamp(opacity, 0, 10)); })) return false;
    saved.try_emplace({id, sub}, own);
    return true;
}

bool dglClearTemporaryMaterial(int id, int sub) {
    if (!dglHasTemporaryMaterial(id, sub)) return false;
    // For a reference model as a whole each restored piece leaves the map, which is what ends the
    // loop below.
    if (sub != 0 || models().dbGetObjectType(id) != DB_FOREIGN_OBJECT) return restore({id, sub});
    while (!piecesOf(id).empty()) restore(piecesOf(id).front().first);  // a reference model stands for the objects in it
    return true;
}

// The key is passed to restore by value, as the entry that holds it is taken out there. Without
// restoring, the views keep the temporary colours and the own ones are lost.
bool dglClearAllTemporaryMaterials(int restoring) {
    const bool wereThere = !saved.empty();
    while (restoring && !saved.empty()) restore(saved.begin()->first);
    saved.clear();
    return wereThere;
}

// A reference model counts as coloured as soon as one of its pieces is.
bool dglHasTemporaryMaterial(int id, int sub) {
    return saved.contains({id, sub}) || (sub == 0 && !piecesOf(id).empty() && models().dbGetObjectType(id) == DB_FOREIGN_OBJECT);
}

bool dglDeleteTemporaryMaterialRows(int id, int sub) { return saved.erase({id, sub}); }

void dglForgetTemporaryMaterials(int id) {
    const auto pieces = piecesOf(id);
    saved.erase(pieces.begin(), pieces.end());
}
