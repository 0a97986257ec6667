// Reference models for the clash engine: the surfaces that their files have.

#include <algorithm>
#include <set>

#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "clashcheck/clash_objects.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "intakor/foreign_object.h"

namespace {

using Pieces_t = std::map<int, std::set<int>>;  // of each reference model, by their numbers in its file

int wholeModelOf(int id) {  // 0: not of a reference model
    rmReferenceObjectAggregate_c object;
    if (!object.Select(id)) return 0;
    const int owner = object.GetReferenceModel();
    return owner ? owner : id;
}

// An entry is made only for a model whose content could be read. The methods that go through the
// pieces rely on this and use GetContent without a check.
void collect(const drSelected_s& row, Pieces_t& pieces) {
    rmReferenceObjectAggregate_c object;
    if (!object.Select(row.id)) return;
    const int owner = object.GetReferenceModel(), model = wholeModelOf(row.id);
    const auto file = models().GetContent(model);
    const int foreign = model::GetForeignObject(row.id, row.sub);
    if (!file) return;
    // Pieces count from 1: with GetFirst() at 40, object 42 is piece 3, and 40 + 3 - 1 leads back
    // to it. A row without such an object stands for all pieces if it is the model itself, and is
    // dropped otherwise. The set holds a piece once, even if its whole model is selected too.
    if (foreign >= 0)
        pieces[model].insert(foreign - file->GetFirst() + 1);
    else if (!owner && !row.sub)
        for (int piece = 1; piece <= file->GetCount(); ++piece) pieces[model].insert(piece);
}

ClashCheckInputWriter::Placement_t placementOf(int id) {  // metres
    rmReferenceObjectAggregate_c object;
    const double scale = object.Select(id) ? object.GetScale() : 1;
    const geoMatrix4x3_t place = model::GetReferenceSystem(id).toGlobal;
    ClashCheckInputWriter::Placement_t values{};
    // The rotation is written transposed: values[5], with axis 1 and i 2, is r[2][1] times the
    // scale. The scale applies to these nine values but not to the shift below, which turns 2500
    // into 2.5.
    for (int axis = 0; axis < 3; ++axis)
        for (int i = 0; i < 3; ++i) values[3 * axis + i] = place.r[i][axis] * scale;
    values[9] = place.t.x / 1000;
    values[10] = place.t.y / 1000;
    values[11] = place.t.z / 1000;
    return values;
}

Pieces_t piecesOf(const drSelection_t& selected) {
    Pieces_t pieces;
    for (const drSelected_s& row : selected) collect(row, pieces);
    return pieces;
}

// The set has sorted the names and dropped repeated ones, so two models from one file are named
// once.
std::string listOf(const std::set<std::string>& files) {
    std::string text;
    for (const std::string& file : files) text += (text.empty() ? "" : ", ") + file;
    return text;
}

}  // namespace

std::string expClashCheckReferencesOfLines(const drSelection_t& selected) {
    std::set<std::string> files;
    for (const auto& [model, numbers] : piecesOf(selected)) {
        const auto file = models().GetContent(model);
        // A negative mesh means that the piece has none, so it is tested before it serves as an
        // index.
        const auto meshOf = [&](int piece) { return file->GetObject(file->GetFirst() + piece - 1).mesh; };
        const auto hasLines = [&](int piece) { return meshOf(piece) >= 0 && !file->GetMesh(meshOf(piece)).lines.empty(); };
        const auto hasFaces = [&](int piece) { return meshOf(piece) >= 0 && !file->GetMesh(meshOf(piece)).triangles.empty(); };
        rmReferenceObjectAggregate_c object;
        // Judged by the selected pieces: a single one with triangles keeps the file off the list.
        if (std::ranges::any_of(numbers, hasLines) && std::ranges::none_of(numbers, hasFaces) && object.Select(model))
            files.insert(object.GetFileName());
    }
    return listOf(files);
}

std::string expClashCheckIncompletePieces(const drSelection_t& selected) {
    std::vector<std::string> names;
    for (const auto& [model, numbers] : piecesOf(selected)) {
        const auto file = models().GetContent(model);
        for (const int piece : numbers)
            if (const Intakor::Object_s& object = file->GetObject(file->GetFirst() + piece - 1); object.isIncomplete)
                names.push_back('"' + object.name + '"');
    }
    return names.empty() ? "" : msgShortList(names);
}

std::string expClashCheckUnreadReferences(const drSelection_t& selected) {
    std::set<std::string> files;
    // Goes through the rows themselves, because piecesOf leaves out models without content, and
    // those are the ones wanted here.
    for (const drSelected_s& row : selected) {
        rmReferenceObjectAggregate_c object;
        if (const int model = wholeModelOf(row.id); model && !models().GetContent(model) && object.Select(model))
            files.insert(object.GetFileName());
    }
    return listOf(files);
}

std::string expClashCheckOutdatedReferences(const drSelection_t& selected) {
    const Ids_t outdated = model::GetOutdatedReferences();
    std::set<std::string> files;
    // piecesOf has dropped the unread models, so a model is reported either here or by
    // expClashCheckUnreadReferences, not by both.
    for (const auto& [model, numbers] : piecesOf(selected))
        if (rmReferenceObjectAggregate_c object; std::ranges::count(outdated, model) && object.Select(model))
            files.insert(object.GetFileName());
    return listOf(files);
}

void expClashCheckWriteReferences(ClashCheckInputWriter& writer, const drSelection_t& selected, clashReferenceIds_t& ids,
                                  bool betweenReferences, bool insideReferences) {
    const Pieces_t pieces = piecesOf(selected);
    for (const auto& [model, numbers] : pieces) {
        const auto file = models().GetContent(model);
        const ClashCheckInputWriter::Placement_t placement = placementOf(model);
        for (const int piece : numbers) {
            const int foreign = file->GetFirst() + piece - 1;
            const Intakor::ForeignObjectSolid solid = Intakor::SolidOf(*file, foreign);
            // A piece without a solid is left out and uses up no identifier.
            if (solid.bytes.empty()) continue;
            const auto& [low, high] = file->GetObject(foreign).box;
            // The first identifier is -1; with two entries in ids the next is -3. An entry is made
            // only when AddSolid succeeds, so a refused number is used again and the numbers stay
            // without gaps.
            const int id = -static_cast<int>(ids.size()) - 1;
            if (writer.AddSolid(id, model, {low.x, low.y, low.z, high.x, high.y, high.z},
                                {static_cast<uint32_t>(solid.type), {solid.bytes.begin(), solid.bytes.end()}}, placement))
                ids[id] = {model, piece};
        }
        // The id of the model is the group of its solids, so a pair can name whole models. As in
        // expClashCheckWriteInput, the pairs are those left out: pours against the model, and,
        // unless asked for, its own pieces and other models. The test other > model names a pair
        // once: for models 5 and 9 it is (5, 9).
        writer.AddPair(clashPour, model);
        if (!insideReferences) writer.AddPair(model, model);
        for (const auto& [other, unused] : pieces)
            if (!betweenReferences && other > model) writer.AddPair(model, other);
    }
}
