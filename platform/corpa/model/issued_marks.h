#pragma once

// What was issued under its mark, on drawings or in NC files. Whoever numbers, reads in or imports holds that against what has the mark
// now: the workshop must never take one piece for another without anybody having been told.

#include <map>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/compare.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace numbering {
struct Settings_s;
}

namespace model {

// NC files of them have been written. Whoever has these knows the parts by their marks, as by issued drawings.
void NoteNcFilesOf(const Ids_t& parts);

// A drawing goes out, or no longer counts as issued. It keeps the marks that it shows, as its objects may get others afterwards.
void NoteIssued(int drawing, bool isIssued);

// The model has been opened from this file, perhaps as it was before some of that went out: it is in the workshop all the same.
void LearnIssuedLater(const std::string& path);

// ---- For the library's own sources

class Issued_c {  // what the workshop or others know by its mark
public:
    explicit Issued_c(const store::Store_c&);
    bool Has(int id, const db_number_s&) const;
    bool HasMark(const db_number_s&) const;  // also when nothing has it any more, and of others who share the model

private:
    const store::Store_c& model;
    std::unordered_set<int> drawn, drawnUnknown;   // of these, issued drawings of earlier versions don't tell the marks
    std::set<std::string> marksDrawn, marksOfAll;  // the latter in NC files, with assemblies, and of others
    const std::set<std::string> marks;             // of parts, in NC files
};

struct IssuedPiece_s {
    std::string shape;   // whatever the numbering settings are
    std::string known;   // of all that is as good as equal by the settings of that time
    std::string name{};  // profile and material, for users; models of before don't tell them
    double length = 0;

    friend auto operator<=>(const IssuedPiece_s& a, const IssuedPiece_s& b) {
        return std::tie(a.shape, a.known) <=> std::tie(b.shape, b.known);
    }
    friend bool operator==(const IssuedPiece_s& a, const IssuedPiece_s& b) { return (a <=> b) == 0; }
};
using IssuedMark_t = std::pair<int, std::string>;  // kind of the objects, and "P/12"
using IssuedPieces_t = std::map<IssuedMark_t, std::set<IssuedPiece_s>>;
std::string textOfIssued(const IssuedPieces_t&);
IssuedPieces_t issuedIn(const std::string& text);

// Others who share the model must know what was issued, though nothing else may have changed since the last packet.
std::set<IssuedMark_t> IssuedSinceLastPacket();
void NoteIssuedInPacket();  // which is being written, or in the model that others copy
void NoteIssuedSent();      // that has reached them
void NoteIssuedLost();      // to them: all of it goes out again

class IssuedShapes_c;
class IssuedPieces_c {
public:
    explicit IssuedPieces_c(const store::Store_c&);

    IssuedPieces_t Untold() const;  // without those that are something else now, as the user there knows
    IssuedPieces_t Left(const std::unordered_set<int>& outdated) const;  // what was issued, and nothing is under its mark any more
    void Learn(const IssuedPieces_t& ofOthers);

    // Of these objects, one for each mark that means another piece than what was issued under it. Each is answered once.
    Ids_t TakeOthers(const Ids_t& objects);
    // That piece has its mark from elsewhere, and another one was issued under it here.
    bool AreOthers(int id);
    bool MeantAnotherHere(int id) const;  // what it is was never issued here under its mark, but something else was
    bool MeantAnotherElsewhere(int id, const db_number_s&) const;  // the same of others, and of a mark that it may get
    void Store() const;                                            // what the user has been told

    // Such a mark with the pieces that were issued here and by others, for those who have one of them: "P\3 (HEB180 S235JR 6500 ≠ IPE200
    // …)"
    std::string TextOf(int id) const;

private:
    bool Is(int id, const IssuedPiece_s&) const;
    bool MeantAnother(int id, const IssuedPieces_t&, const IssuedMark_t&) const;

    IssuedPieces_t issued, elsewhere;
    std::map<std::pair<IssuedMark_t, std::string>, IssuedPiece_s> told;  // by what was issued: what has the mark now
    const std::shared_ptr<IssuedShapes_c> shapes;
};

const numbering::Settings_s& everythingCounts();  // whatever the user has chosen: the same for all who share a model, at any time

}  // namespace model
