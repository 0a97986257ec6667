/*
 * Keeps a record, within the model, of which lot got which file in which run, with its quantity
 * and a hash of the piece. The constructor reads the record, the questions compare it with what is
 * needed now, Note, Recount and NoteGone change it in memory, and only Store writes it back.
 * Questions about a lot look at the object's own kind of files. Those about what lies in the
 * folder look at all kinds that share it, where the highest run that is not gone tells whose file
 * is there.
 */
#include "corpa/model/lot_files.h"

#include <algorithm>
#include <sstream>

#include "corpa/model/baseline.h"
#include "corpa/model/compare.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"

namespace model {

namespace {

constexpr const char* block = "files_of_lots";

std::string keyOf(const std::string& piece) { return textOfHash(hashOf(piece)); }

}  // namespace

Lot_t LotOf(int object) { return {Model_i::Get()->GetPhaseOfObject(object), Model_i::Get()->GetLotNumberOfObject(object)}; }

LotFiles_c::LotFiles_c(std::string kind, std::set<std::string> kindsInFolder)
    : kind(std::move(kind)), kindsInFolder(std::move(kindsInFolder)) {
    // A line such as "2 0 5 3 <hash> <kind>", tab, "<name>", tab, "0 0" says that phase 2, lot 0
    // got 3 pieces in run 5. Kind and name end at a tab because they may hold blanks, so neither
    // may contain a tab or a line break. A line that can't be read up to the name is skipped.
    std::istringstream lines(metaText(block));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        Lot_t lot;
        Had_s had;
        std::string ofKind, name;
        if (!(words >> lot.first >> lot.second >> had.run >> had.quantity >> had.piece) || !std::getline(words.ignore(), ofKind, '\t') ||
            !std::getline(words, name, '\t'))
            continue;
        words >> had.most >> had.isGone;  // older models have neither
        // This session's run is one above the highest on record, so what Note writes counts as
        // later than all before it. An empty record starts with run 1.
        run = std::max(run, had.run + 1);
        files[{ofKind, name}][lot] = std::move(had);
    }
}

const LotFiles_c::Lots_t* LotFiles_c::Find(const std::string& name) const {
    const auto found = files.find({kind, name});
    return found == files.end() ? nullptr : &found->second;
}

// Looks first at what the asked lots had themselves, then at the latest file of other lots, and
// last at the file in the folder. With several lots one differing piece or quantity is enough for
// news, but the file counts as gone only if all of them that had it gave it up.
LotNews_e LotFiles_c::NewsOf(const std::string& name, const std::set<Lot_t>& lots, const LotFile_s& now, const LotFile_s* there) const {
    const std::string piece = keyOf(now.piece);
    const Had_s* ofOthers = nullptr;
    bool isKnown = false, isOther = false, isRecounted = false, isGone = true;
    if (const Lots_t* const had = Find(name))
        for (const auto& [lot, file] : *had) {
            if (lots.contains(lot)) {
                isKnown = true;
                isOther |= file.piece != piece;
                isRecounted |= file.quantity != now.quantity;
                isGone &= file.isGone;
            } else if (!ofOthers || ofOthers->run < file.run) {
                ofOthers = &file;
            }
        }
    // The order matters: another piece outweighs a file that was gone, and that outweighs a
    // changed quantity.
    if (isKnown) return isOther ? OTHER_PIECE : isGone ? NEEDED_AGAIN : isRecounted ? OTHER_QUANTITY : AS_THE_LOT_HAD_IT;
    if (!ofOthers && !there) return NEW_IN_THE_LOT;
    if (piece != (ofOthers ? ofOthers->piece : keyOf(there->piece))) return OTHER_PIECE;
    // The piece is known from elsewhere. Lots without a current file of this kind need it again,
    // while for lots that already have files it is new.
    return Of(lots).empty() ? NEEDED_AGAIN : NEW_IN_THE_LOT;
}

// Takes the latest run among these lots: 4 pieces in run 2 and 6 in run 5 give 6. Files marked as
// gone count as well, and 0 means that these lots never had one.
int LotFiles_c::QuantityBefore(const std::string& name, const std::set<Lot_t>& lots) const {
    int last = 0, quantity = 0;
    if (const Lots_t* const had = Find(name))
        for (const auto& [lot, file] : *had)
            if (lots.contains(lot) && file.run > last) {
                last = file.run;
                quantity = file.quantity;
            }
    return quantity;
}

std::set<std::string> LotFiles_c::Of(const std::set<Lot_t>& lots) const {
    std::set<std::string> names;
    for (const auto& [key, had] : files)
        if (key.first == kind && std::ranges::any_of(had, [&](const auto& one) { return !one.second.isGone && lots.contains(one.first); }))
            names.insert(key.second);
    return names;
}

// Searches all kinds of the folder, because a file of one kind may have replaced one of another.
// Noted runs start at 1, so 0 stands for no file at all.
int LotFiles_c::LastRun(const std::string& name) const {
    int last = 0;
    for (const std::string& one : kindsInFolder)
        if (const auto found = files.find({one, name}); found != files.end())
            for (const auto& [lot, file] : found->second) last = std::max(last, file.isGone ? 0 : file.run);
    return last;
}

LastLots_s LotFiles_c::LotsOfLast(const std::string& name) const {
    LastLots_s last;
    const int ofLast = LastRun(name);
    for (const std::string& one : kindsInFolder)
        if (const auto found = files.find({one, name}); found != files.end())
            for (const auto& [lot, file] : found->second)
                if (file.run == ofLast && !file.isGone) {
                    last.lots.insert(lot);
                    last.most = file.most;
                }
    return last;
}

// Replaces the whole entry, which also clears the mark for gone. Other lots keep their older run
// and thereby no longer count as the owners of the file in the folder.
void LotFiles_c::Note(const std::string& name, const LastLots_s& its, const LotFile_s& now) {
    for (const Lot_t& lot : its.lots)
        files[{kind, name}][lot] = {.run = run, .quantity = now.quantity, .piece = keyOf(now.piece), .most = its.most};
}

void LotFiles_c::Recount(const std::string& name, int quantity) {
    const int ofLast = LastRun(name);
    for (const std::string& one : kindsInFolder)
        if (const auto found = files.find({one, name}); found != files.end())
            for (auto& [lot, file] : found->second)
                if (file.run == ofLast && !file.isGone) file.quantity = quantity;
}

// The entry stays with its piece and quantity, so NewsOf can still recognise the piece when the
// lot needs it again.
void LotFiles_c::NoteGone(const std::string& name, const std::set<Lot_t>& lots) {
    if (const auto found = files.find({kind, name}); found != files.end())
        for (auto& [lot, file] : found->second) file.isGone |= lots.contains(lot);
}

void LotFiles_c::Store() const {
    std::ostringstream out;
    for (const auto& [key, had] : files)
        for (const auto& [lot, file] : had)
            out << lot.first << ' ' << lot.second << ' ' << file.run << ' ' << file.quantity << ' ' << file.piece << ' ' << key.first
                << '\t' << key.second << '\t' << file.most << ' ' << file.isGone << '\n';
    // The maps are sorted, so an unchanged record gives the same text and the model is not written
    // to.
    if (const std::string text = out.str(); text != metaText(block)) setQuietly(block, store::Value_t(text));
}

}  // namespace model
