#pragma once

// All that is known while one file is compared with the model. `Compare` has the steps in their order; each group of them has a source of
// its own, which tells what it is for.

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/messages/report_display.h"
#include "corpa/objects/end_cuts.h"
#include "exchange/api/next_file.h"
#include "exchange/next_file/bays.h"
#include "exchange/next_file/bent_parts.h"
#include "exchange/next_file/comparison.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/shape.h"
#include "exchange/next_file/spans.h"
#include "exchange/next_file/words.h"

namespace model {
struct CopiedSave_s;
}

namespace next_file {

constexpr const char* markName = model::objects::ImportedAttribute;  // of parts that came with files

void sortOnce(Ids_t&);                                                                // and each of them once
std::string sentence(const char* name, size_t count, const std::string& which = "");  // for the user; empty where there is none

class Comparer_c {
public:
    explicit Comparer_c(bool tellsProfiles);
    std::string Compare();
    std::string CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>&, const Ids_t& leftOut, Ids_t staying);
    void SetSender(const qzSender_s&);
    static std::vector<qzKnownLine_s> KnownLines();

    qzNextFile_c::Series_e takesSeries = qzNextFile_c::OfNone;
    bool hasPlates = true, hasAxesAlone = false, tellsNames = false, tellsClasses = false;
    bool hasParts = false;    // the file
    Ids_t parts, movedParts;  // parts: those of the file that are left

private:
    struct Mark_s {  // of a part that came with a file
        std::string guid, file, content;
        Words_t words;
    };
    struct DeletedLine_s {
        Words_t words;
        std::vector<Piece_t> pieces;
    };
    struct Origin_s {
        std::string file;  // empty: this is the first
        double share = 0;  // of what that file brought, which is there
        bool IsWhole() const { return share >= 0.5; }
    };
    using Pairs_t = std::vector<std::pair<int, int>>;  // parts of the file, and what each of them was

    // comparer.cpp
    void FindNewParts();
    std::string Tell(const Comparison_s&, const std::vector<qzListLine_s>& changes) const;
    std::string UntoldOf(int part) const;  // what the file doesn't tell of it

    // known_parts.cpp
    void ReadMarks();
    void ReadMark(int part);
    void ReadSent(int part, const std::vector<std::string>& states);
    void ReadDeleted(Words_t);  // as an export has told it
    void ReadLastFiles();
    bool IsOlderFile() const;  // read before, and another one of its sender since
    void WriteLastFile(const std::string& file, GuidsByContent_t);
    void NoteFile(Comparison_s&);
    bool IsNewToSender(int part);
    std::string NoteSenders(int part, const std::string& told);  // behind what this one has told
    std::string Who() const;

    // copied_model.cpp
    static int StandingAs(const std::string& number);  // that a file has; 0: none
    void KnowCopied();
    std::map<int, int> FindByNumbers(const Ids_t& all, model::CopiedSave_s&) const;
    void NoteAsCopied(int part);
    void NoteAsInFile(int part, int his);
    void NoteCopy(const Ids_t& all, const std::map<int, int>& his, const model::CopiedSave_s&);
    bool IsFromSave(int part, int his) const;
    int FirstSaveLike(const std::map<int, int>& his, int commit) const;

    // moved_file.cpp
    int FindByNumber(int part) const;         // 0: none
    Vector_c StartAsTold(int earlier) const;  // of a straight member
    std::optional<Vector_c> WayByNumbers();
    std::optional<Vector_c> FindWay();     // if all have moved alike from those of an earlier file
    std::string FollowFrame();             // to where the file has it, or the file is put where it stands, as the user wants; what to tell
    std::set<Spot_t> SpotsAsTold() const;  // where straight members have ended
    bool IsThatFrame(const Spans_t& was, const Spans_t& now, const Vector_c& by) const;
    bool RunsThroughEarlierOnes(int part) const;
    std::vector<Line_t> DeletedLines() const;
    static bool IsOnOneOf(const std::vector<Line_t>& gone, int part);
    double ShareOfExport(const Ids_t& parts) const;  // the largest

    // longer_bays.cpp
    std::optional<Bays_c> FindLongerBays() const;
    Ids_t KnownParts() const;  // by files that came or went
    Line_t LineAsTold(int earlier) const;
    std::vector<Line_t> LinesAsTold() const;  // of the known parts
    std::vector<Line_t> LinesOfFile() const;
    Bays_c BaysBy(const Bays_c::Assumed_s&) const;
    void FollowBays(Bays_c);
    bool HasGoneAlong(int part, int earlier) const;
    bool HasMadeRoom(int earlier, int part) const;
    std::vector<Line_t> WithBays(const Line_t&, int earlier = 0) const;
    std::vector<Sent_s> WithBays(const Sent_s&, int earlier) const;

    // bent_parts.cpp
    void JoinArcs();
    void JoinPieces();
    using Join_t = std::function<bool(const Bent_s&, const Vector_c& by)>;
    bool JoinMoved(const Bent_s&, const std::map<int, Line_t>& lines, const Join_t&) const;
    std::vector<Bent_s> FindBent() const;
    std::optional<SentBent_s> SentWith(const std::string& profile, int bent) const;
    bool MakeWhole(const Bent_s&, const Ids_t& pieces, const Vector_c& by);

    // new_parts.cpp
    void TakeAlong(Comparison_s&) const;
    void FindBroughtBack(Comparison_s&) const;
    Ids_t FindInOthers(const Ids_t& toldAnyway) const;  // new ones

    // placing.cpp
    void PlaceAsSent();  // the new parts of a file that has axes alone
    void PlaceAsToldBefore() const;
    Line_t EndsInFile(int part) const;  // of its steel
    Words_t WordsInFile(int part, int standing) const;

    // equal_parts.cpp
    void LeaveEqual(Comparison_s&);
    Words_t WordsOfMark(int part, int standing, const Shape_s&) const;
    int FindEqual(const Shape_s&) const;  // 0: none
    bool IsEqual(int earlier, const Shape_s&) const;
    bool IsCutElsewhere(int part, int earlier) const;
    bool IsAsImported(int earlier, int part) const;

    // moved_parts.cpp
    Ids_t OnSameLines(const std::unordered_set<int>& staying) const;
    Pairs_t FindMoved(const std::unordered_set<int>& staying) const;
    bool HasItsProfile(int part, int earlier) const;
    bool IsOfOthersAlone(int earlier) const;
    Ids_t FindUnknownToSender(const std::unordered_set<int>& staying, const Pairs_t& moved) const;
    double Otherness(int part, int earlier, double distance) const;

    // earlier_file.cpp
    void FindFile(Comparison_s&);  // of which this one is the next
    Origin_s FindOrigin(const Ids_t& parts) const;
    bool IsOfSender(int part, const Mark_s&) const;
    bool IsVague(const Comparison_s&) const;
    bool IsSurelyThat(int part, int earlier) const;

    // deleted_parts.cpp
    Ids_t FindDeleted(const std::string& file, const std::unordered_map<int, FromFile_s>& told) const;
    void LeaveSentAndDeleted(Comparison_s&);
    void LeaveDeleted(Comparison_s&, const Ids_t& deleted);
    bool WasSent(int part) const;  // and is gone since
    std::vector<Ids_t> FindOnDeletedLines() const;

    // left_out_parts.cpp
    bool IsNewsOfOthers(int part) const;
    bool IsAsOthersTold(int part, const Words_t& his) const;
    bool HasHadOthers(const Comparison_s&) const;
    bool CanHave(int part) const;  // such a file
    void FindOutdated(Comparison_s&) const;
    Ids_t FindLeftOut(const Comparison_s&) const;
    using States_t = std::map<int, Words_t, std::greater<>>;  // by the first export that told so; copies of the model stand before all
    States_t StatesBeforeLast(int part) const;
    void FindLastHad(Comparison_s&) const;
    bool IsOnlyInCopies(int part) const;
    bool HasHadCopy(const std::unordered_set<int>& inFile) const;

    // changes.cpp
    void FindChanges(Comparison_s&) const;
    void TakeChanges(Comparison_s&);
    void TakeEach(Comparison_s&);
    bool LeaveAsHere(int part, int earlier, Comparison_s&) const;

    // plates.cpp
    Ids_t FindPlatesAt(const std::vector<Vector_c>& ends, const Pairs_t& moved) const;
    void LeavePlatesAsHere(Comparison_s&, const Comparison_s::Ends_t&);
    void LeaveToConnections(Comparison_s&);

    // names.cpp
    void NameProfilesAsHere() const;
    void JoinSeries(const std::string& file) const;  // empty: of all parts
    struct News_s {
        std::map<int, std::string> names;
        std::set<int> kept;  // the user has given these names of his own
    };
    News_s FindNews(const Comparison_s&, std::string qzCalled_s::*field, std::string db_part_s::*own) const;
    void TakeNames(Comparison_s&);
    bool IsCalledOtherwise(int part, int earlier) const;

    const bool tellsProfiles;
    const Ids_t before;
    bool isOfSent = false;      // most of the file was drawn here, or came before
    bool isFromCopy = false;    // its sender has gone on with a copy of this model
    std::string parted;         // since then, if he tells so himself
    std::string sender, head;   // words: by his model, if the file tells it, and by what stands in its head
    std::string contentOfFile;  // a word for it
    std::vector<std::pair<std::string, std::string>> filesRead;  // these words of all, the last one last, and who has sent them
    std::string origin;                                          // of his model. Copies of it have the same,
    std::map<std::string, std::string> origins;                  // as far as senders have told it

    // Of the parts that stand here, by what earlier files and exports have told
    std::unordered_map<int, Mark_s> marks;
    std::unordered_map<int, Words_t> sent;                    // as the last export has told them
    std::unordered_map<int, States_t> sentBefore;             // and earlier ones, which mails that cross answer
    std::unordered_map<int, std::set<int>> exports;           // all that have told of them. 0: a copy of the model that nobody has told of
    std::unordered_map<int, int> firstExports;                // since his last file; 0: they were in a copy of the model
    std::unordered_map<int, int> answered;                    // the last export before his file that told of it
    std::unordered_map<int, std::vector<qzCalled_s>> called;  // as files have called them
    std::unordered_map<int, std::set<std::string>> toldBy;    // whose files have had a part, as far as these tell
    std::unordered_map<int, std::string> lastTold;            // by the last of them. `marks` have what this sender's last file had,
    std::unordered_map<int, std::map<std::string, std::string>> toldOtherwise;  // if that is another state: by senders
    std::unordered_map<int, SentBent_s> bentMembers;                            // as analysis models have told them
    std::unordered_map<std::string, int> platesByBody;                          // of connections, as an export has told them
    std::unordered_map<std::string, int> partsByContent;                        // as those files had them
    GuidsByContent_t leftToConnections;                                         // plates in these, which connections that stand here have
    std::map<std::string, GuidsByContent_t> lastFiles;                          // what each had at last, by its name
    std::set<std::string> filesOfSender;
    std::unordered_set<int> copies;  // which of the exports were copies of the model
    int lastExport = 0;

    // Of those that were deleted here since
    std::unordered_multimap<std::string, Words_t> sentAndDeleted;  // by where they ended
    std::unordered_set<std::string> sentAndGone;                   // GUIDs of them all
    std::unordered_set<std::string> deletedPlates;                 // of connections: their bodies
    std::vector<DeletedLine_s> deletedLines;                       // bent ones, and those that analysis models have told
    std::map<std::string, Ids_t> deletedSinceCopied;               // parts of the file by their numbers, which a copy has

    // Of the file
    std::unordered_map<int, Line_t> axesOfFile;  // that has these alone
    Bays_c bays;                                 // that are longer or shorter there
    std::unordered_set<int> goneAlong;           // earlier parts that surely lie there as these have moved them
    std::unordered_set<int> madeWhole;           // of pieces, and so without cuts
    bool isOtherFrame = false;                   // the user has said that it stands beside the earlier one
    Ids_t inOtherPieces;                         // bent parts here of which the file has only some pieces as they are
};

}  // namespace next_file
