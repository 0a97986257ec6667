// An analysis model comes back from another program.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>
#include <tuple>
#include <utility>

#include "calvix/analysis.h"
#include "calvix/callbacks.h"
#include "calvix/exchange.h"
#include "calvix/exchange_holds.h"
#include "calvix/frame.h"
#include "calvix/generation.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "intakor/step.h"

namespace analysis {
namespace {

// Both are compared with the farther of a member's two ends: one that is 800 mm off can still be
// the same member, one that is 1000 mm off can't.
constexpr double samePlace = 1, mostMoved = 1000;  // the latter of a member that is the same one still
// Changes for the caller are given in metres, everything else here is in millimetres: `Add`
// divides by this and `FinishImport` multiplies again.
constexpr double metre = 1000;
// `Add` sets this attribute, and `FollowFile` deletes nothing that lacks it.
constexpr char cameWithFile[] = "__came_with_file";  // of members without steel

using Ends_t = std::array<Vector_c, 2>;

Ends_t endsOf(const Exchange_s& model, const ExchangeMember_s& member) {
    return {model.nodes[static_cast<size_t>(member.node[0])].at, model.nodes[static_cast<size_t>(member.node[1])].at};
}

bool isLink(const ExchangeMember_s& member) { return member.profile == rigidLink; }

// Takes the farther pair of ends for each of the two orders, and the better order. 0–6000 against
// 6000–5 gives 6000 one way and 5 the other, so 5.
double distanceOf(const Ends_t& a, const Ends_t& b) {  // whichever way they run
    const auto furthest = [&](size_t first) {
        return std::max(geometry::Distance(a[0], b[first]), geometry::Distance(a[1], b[1 - first]));
    };
    return std::min(furthest(0), furthest(1));
}

using Pieces_t = std::map<int, std::vector<Ends_t>>;  // of parts, which are cut where others meet them

// Starts from the first piece and pushes its ends outwards, so there must be at least one piece.
// The first end of the result lies against the way, even if the pieces run the other way: 0–6000
// with a way towards minus gives 6000–0. Just the sign of the products counts, so the way needs no
// unit length.
Ends_t wholeOf(const std::vector<Ends_t>& pieces, const Vector_c& way) {
    Ends_t whole = pieces.front();
    for (const Ends_t& piece : pieces)
        for (const Vector_c& end : piece) {
            if (geometry::Dot(end - whole[0], way) < 0) whole[0] = end;
            if (geometry::Dot(end - whole[1], way) > 0) whole[1] = end;
        }
    return whole;
}

// Measures the ends of the pieces against the straight line, so a single piece gives 0.
double bendOf(const std::vector<Ends_t>& pieces, const Ends_t& whole) {  // how far they leave the line between their ends
    double most = 0;
    for (const Ends_t& piece : pieces)
        for (const Vector_c& end : piece) most = std::max(most, geometry::DistanceToSegment(end, whole[0], whole[1]));
    return most;
}

Vector_c wayOf(const std::vector<Ends_t>& pieces) { return pieces.front()[1] - pieces.front()[0]; }

// The contour goes before the two points if it has more than one corner. Without a record or its
// points both ends are the same default point, and their difference has no length.
Ends_t endsOfPart(int id) {
    const auto* const part = db().Get<db_part_s>(id);
    if (part && part->contour.size() > 1) return {part->contour.front().p, part->contour.back().p};
    const auto* const start = part ? db().Get<db_point_s>(part->start) : nullptr;
    const auto* const end = part ? db().Get<db_point_s>(part->end) : nullptr;
    return start && end ? Ends_t{start->p, end->p} : Ends_t();
}

// The direction of the first piece, turned to run as the part does. With pieces drawn from 6000 to
// 0 and a part from 0 to 6000 the product is negative and the way is reversed. This keeps start
// and end of file, model and earlier record comparable, whichever way the other program draws the
// member.
Vector_c wayOfPart(int part, const std::vector<Ends_t>& pieces) {
    const Ends_t line = endsOfPart(part);
    const Vector_c way = wayOf(pieces);
    return geometry::Dot(way, line[1] - line[0]) < 0 ? way * -1 : way;
}

// Members without steel are left out. The pieces of a part keep the order they have in the model.
Pieces_t piecesOf(const Exchange_s& model) {
    Pieces_t pieces;
    for (const ExchangeMember_s& member : model.members)
        if (member.steel) pieces[member.steel].push_back(endsOf(model, member));
    return pieces;
}

// The piece may be shorter than the whole, but not the other way round: on 0–6000, a piece
// 2000–6000.5 lies on it, and 2000–6002 doesn't. Beside the line, too, an end has to be nearer
// than 1 mm.
bool liesOn(const Ends_t& whole, const Ends_t& piece) {
    const Vector_c way = geometry::Normalised(whole[1] - whole[0]);
    return std::ranges::all_of(piece, [&](const Vector_c& end) {
        const double along = geometry::Dot(end - whole[0], way);
        return along > -samePlace && along < geometry::Distance(whole[0], whole[1]) + samePlace &&
               geometry::Distance(end, whole[0] + way * along) < samePlace;
    });
}

// Of a bent part: where others meet it no piece ends.
std::vector<Ends_t> straightPiecesOf(std::vector<Ends_t> pieces, const Vector_c& way) {
    std::vector<Ends_t> straight;
    // Nothing is returned for a straight part; `HasOn` then goes by the whole member instead.
    if (bendOf(pieces, wholeOf(pieces, way)) < samePlace) return straight;
    for (const Ends_t& piece : pieces) {
        // A piece is joined to the one before if it begins where that ends and both lie on the
        // line from the first start to the new end. (0,0)–(1000,0), (1000,0)–(2000,0) and
        // (2000,0)–(3000,500) become two: the first two are one line, the third leaves it. The
        // pieces have to come in order and run the same way.
        const Ends_t both = straight.empty() ? piece : Ends_t{straight.back()[0], piece[1]};
        if (!straight.empty() && geometry::Distance(straight.back()[1], piece[0]) < samePlace && liesOn(both, straight.back()) &&
            liesOn(both, piece))
            straight.back() = both;
        else
            straight.push_back(piece);
    }
    return straight;
}

// What the other program knows of the parts: from the last file that it got, or has sent since. A member ends elsewhere than its part, and
// where depends on those beside it.
class Known_c {
public:
    struct Part_s {
        Ends_t member, part;
        std::string profile{}, material{};  // empty: an earlier version has sent it
        std::string held{};                 // as of `TextOf`; the same
        std::vector<Ends_t> pieces{};       // of a bent one

        bool HasOn(const Ends_t& piece) const {
            return pieces.empty() ? liesOn(member, piece)
                                  : std::ranges::any_of(pieces, [&](const Ends_t& own) { return liesOn(own, piece); });
        }
    };
    // The file starts with the number of sendings; then each line has a GUID and what `textOf`
    // wrote. Without a file the number is 0 and nothing is known.
    explicit Known_c(AnalysisModel_i& model) : path(std::filesystem::path(model.GetFolder()) / "sent_members.txt") {
        std::istringstream lines(tools::LoadFile(path.string()).value_or(""));
        lines >> files;
        for (std::string guid; lines >> guid;) sent[guid] = read(lines);
    }
    // Writes the whole file anew with a number one higher. That alone puts out of use what
    // `Receive` has left at the parts, as `Of` compares the numbers. This object itself keeps its
    // former number and records, so a new one is needed to see what was sent.
    void Send(const Exchange_s& model) {
        std::map<int, Members_t> members;
        for (const ExchangeMember_s& member : model.members) members[member.steel].push_back(&member);
        const Holds_c holds(model);
        std::string text = std::to_string(files + 1) + '\n';
        for (const auto& [guid, part] : Deleted()) text += guid + textOf(part) + '\n';  // an answer to an earlier file may come still
        for (const auto& [part, pieces] : piecesOf(model)) {
            const Vector_c way = wayOfPart(part, pieces);
            // The first piece stands for the whole part in profile and material.
            const ExchangeMember_s& first = *members[part].front();
            // Member ends, part ends and held ends are all put in order by the same way, so the
            // first is at the part's start in each of them. `HoldAsInFile` reads the four words
            // back in that order.
            text += db().Find(part)->guid.Text() +
                    textOf({wholeOf(pieces, way), endsOfPart(part), oneOfTwins(first.profile), first.material,
                            TextOf(holds.Of(members[part], way)), straightPiecesOf(pieces, way)}) +
                    '\n';
        }
        tools::SaveFile(path.string(), text);
    }
    std::map<std::string, Part_s> Deleted() const {  // here since they were sent, by GUID
        std::map<std::string, Part_s> deleted = sent;
        // What remains has a GUID that no part of the database bears any more.
        for (const int id : db().Ids(DB_PART)) deleted.erase(db().Find(id)->guid.Text());
        return deleted;
    }
    // Keeps with the part what the other program is known to have since the last sending, without
    // touching the file. The text begins with a blank, which parts the number from the first
    // coordinate.
    void Receive(int part, const Part_s& known) const {
        state().model->SetAttribute(part, attribute, std::to_string(files) + textOf(known));
    }
    // An attribute of the present number goes before the line of the file. After the third sending
    // one that starts with 2 is passed over, and the line written by that sending counts. Nothing
    // is returned if there is neither.
    std::optional<Part_s> Of(int part) const {
        std::string text;
        if (state().model->GetAttribute(part, attribute, text)) {
            std::istringstream words(text);
            if (int since = -1; words >> since && since == files) return read(words);
        }
        const auto found = sent.find(db().Find(part)->guid.Text());
        return found == sent.end() ? std::nullopt : std::optional(found->second);
    }

private:
    static constexpr char attribute[] = "__analysed";
    // Reads what `textOf` writes: twelve numbers, then behind tabs the profile, the material, how
    // it is held and the pieces. Names that a shorter line doesn't have stay empty, and the pieces
    // too.
    static Part_s read(std::istream& line) {
        Part_s known;
        for (Ends_t* const ends : {&known.member, &known.part}) readEnds(line, *ends);
        std::string names;  // behind tabs, as they may have blanks
        std::getline(line, names);
        std::istringstream words(names);
        // The rest of the line begins with a tab; this takes the empty text before it, or each
        // name would land one field too early.
        std::getline(words, names, '\t');
        for (std::string* const name : {&known.profile, &known.material, &known.held}) std::getline(words, *name, '\t');
        for (Ends_t piece; readEnds(words, piece);) known.pieces.push_back(piece);
        return known;
    }
    // False as soon as one of the six numbers is missing, which ends the list of pieces without a
    // half-read one.
    static bool readEnds(std::istream& from, Ends_t& ends) {
        for (Vector_c& end : ends) from >> end.x >> end.y >> end.z;
        return bool(from);
    }
    static std::string textOf(const Part_s& known) {
        std::string text, ofPieces;
        const auto add = [](std::string& to, const Ends_t& ends) {
            // Two decimals are far finer than the 1 mm within which places count as the same, so
            // rounding makes no change appear.
            for (const Vector_c& end : ends) to += tools::FormatText(" %.2f %.2f %.2f", end.x, end.y, end.z);
        };
        for (const Ends_t& ends : {known.member, known.part}) add(text, ends);
        for (const Ends_t& piece : known.pieces) add(ofPieces, piece);
        return text + '\t' + known.profile + '\t' + known.material + '\t' + known.held + '\t' + ofPieces;
    }

    const std::filesystem::path path;
    int files = 0;  // sent so far
    std::map<std::string, Part_s> sent;
};

// How far the ends of a part have to go; nothing: the user has moved them since, in another way
std::optional<Ends_t> waysTo(const Ends_t& member, const Ends_t& here, const Known_c::Part_s& known) {
    Ends_t ways{};
    for (const size_t end : {0, 1})
        for (double Vector_c::*const axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
            // For each axis of each end: what the file has changed against what was last known,
            // and what was changed here since. File 50 and here 0 moves it by 50; 50 and 50 is
            // done already; 0 and 20 leaves the user's change; 50 and 20 is a conflict, and the
            // whole part stays.
            const double changed = member[end].*axis - known.member[end].*axis, since = here[end].*axis - known.part[end].*axis;
            if (std::abs(changed) < samePlace || std::abs(changed - since) < samePlace) continue;
            if (std::abs(since) >= samePlace) return std::nullopt;
            ways[end].*axis = changed;
        }
    return ways;
}

// Which members of the file are which of the model: by their identifiers. Some programs give them others: then by their places.
class Matches_c {
public:
    // The matches are pointers into the members of `own`, which therefore must neither change nor
    // go before this object does.
    Matches_c(const Exchange_s& own, const Exchange_s& read)
        : own(own), read(read), found(read.members.size()), isTaken(own.members.size()) {
        std::map<std::string, size_t> places;
        for (size_t i = 0; i < own.members.size(); ++i) places[own.members[i].key] = i;
        for (size_t i = 0; i < found.size(); ++i)
            if (const auto known = places.find(read.members[i].key); known != places.end()) Take(i, known->second);
        // Places are compared just when some member's key wasn't found.
        if (std::ranges::count(found, nullptr)) FindByPlace();
    }
    const ExchangeMember_s* Of(size_t member) const { return found[member]; }  // null: it is new

private:
    void Take(size_t member, size_t known) {
        found[member] = &own.members[known];
        isTaken[known] = true;
    }
    void FindByPlace() {
        struct Way_s {
            bool isOther;  // profile
            double length;
            size_t member, known;
        };
        std::vector<Way_s> ways;
        std::vector<size_t> left;
        for (size_t i = 0; i < own.members.size(); ++i)
            if (!isTaken[i]) left.push_back(i);
        for (size_t i = 0; i < found.size(); ++i)
            for (const size_t j : found[i] ? std::vector<size_t>() : left) {
                const ExchangeMember_s &member = read.members[i], &known = own.members[j];
                const double length = distanceOf(endsOf(read, member), endsOf(own, known));
                if (length < (isLink(member) ? samePlace : mostMoved) && isLink(member) == isLink(known))
                    ways.push_back({member.profile != known.profile && length >= samePlace, length, i, j});
            }
        // Member and index come last in the order, so that equal distances give the same matches
        // every time.
        std::ranges::sort(ways, {}, [](const Way_s& way) { return std::tuple(way.isOther, way.length, way.member, way.known); });
        const auto takeWithin = [&](double most) {
            for (const auto& [isOther, length, member, known] : ways)
                if (length < most && !found[member] && !isTaken[known]) Take(member, known);
        };
        // First those that stand unmoved, then pieces of parts cut elsewhere, and last those that
        // have moved. If the last step came earlier, a piece of a part that was cut anew could
        // take a neighbour's member less than a metre away.
        takeWithin(samePlace);
        FindPieces();
        takeWithin(mostMoved);
    }
    void FindPieces() {  // of a part that is cut elsewhere in the file
        const Pieces_t pieces = piecesOf(own);
        std::map<int, const ExchangeMember_s*> first;
        for (const ExchangeMember_s& member : own.members) first.emplace(member.steel, &member);
        for (size_t i = 0; i < found.size(); ++i)
            for (auto it = pieces.begin(); it != pieces.end() && !found[i] && !isLink(read.members[i]); ++it)
                if (liesOn(wholeOf(it->second, wayOf(it->second)), endsOf(read, read.members[i]))) found[i] = first[it->first];
    }

    const Exchange_s &own, &read;
    std::vector<const ExchangeMember_s*> found;
    std::vector<bool> isTaken;
};

// Members that the model has are found again. The others are added to it, with their supports.
class Import_c {
public:
    // `own` is the model as it was before the import, and `changes` is filled in place. Later
    // steps keep pointers into the members of `own` and `read`, so `read` has to outlive this
    // object.
    Import_c(AnalysisModel_i& model, const Frame_s& frame, const Exchange_s& read, const Ids_t& wanted, ImportedChanges_s& changes)
        : model(model),
          own(ExchangeOf(model, frame)),
          read(read),
          wanted(wanted.begin(), wanted.end()),
          changes(changes),
          isNew(read.nodes.size()) {}

    // The order matters: `Compare` gathers what the file has of each known part, and the steps
    // after the loop work from that. `LeaveDeleted` has to come before `Add`, and `Add` before
    // `AddSupports` and `AddLinks`, which use the nodes and links it has noted.
    void Run(const Frame_s& frame) {
        const Matches_c matches(own, read);
        // A model with steel gets new members as a list for the caller to make parts of; one
        // without gets them as analysis parts at once.
        const bool hasSteel = !model.GetParts().empty();
        Members_t added;
        for (size_t i = 0; i < read.members.size(); ++i) {
            const ExchangeMember_s& member = read.members[i];
            if (const ExchangeMember_s* const known = matches.Of(i))
                Compare(member, *known);
            else if (wanted.empty())
                added.push_back(&member);
        }
        if (hasSteel) LeaveDeleted(added);
        for (const ExchangeMember_s* const member : added) Add(*member, hasSteel);
        CompareSteel();
        CompareNames();
        FollowFile();
        HoldAsInFile(frame);
        AddSupports();
        AddLinks();
        changes.hasLoads = read.hasLoads;
    }
    // What is held otherwise here all the same: by a connection, a hinge between two parts, or a node of the user's
    void CompareHolds(const Frame_s& now) {
        // Needs a frame made after `Run`, as `own` still shows the state before it. The parts
        // whose supports or hinges the import has set are read out again and compared with the
        // file; what the model makes of them may differ from what was written.
        const Exchange_s after = ExchangeOf(model, now);
        const std::map<int, Members_t> here = MembersOf(after);
        const Holds_c holds(after), holdsThere(read);
        // The set takes in the conflicts that `HoldAsInFile` noted, so no part is named twice. The
        // 0 of analysis parts without steel is removed below.
        std::set<int> otherwise(changes.heldOtherwise.begin(), changes.heldOtherwise.end());
        for (const int id : heldAnew) {
            const auto found = here.find(id);
            if (found == here.end()) continue;
            const Vector_c way = WayOf(id, found->second, after);
            const HeldEnds_t ends = holds.Of(found->second, way), wanted = holdsThere.Of(inFile[id], way);
            for (const size_t end : {0u, 1u})
                if (!AreHeldAlike(ends[end].support, wanted[end].support, read.tellsSprings) ||
                    !AreHeldAlike(ends[end].release, wanted[end].release, read.tellsSprings))
                    otherwise.insert(db().Get<db_analysis_part_s>(id)->part);
        }
        otherwise.erase(0);
        changes.heldOtherwise.assign(otherwise.begin(), otherwise.end());
    }
    bool HasHeldAnew() const { return !heldAnew.empty(); }
    bool HasChanged() const {
        // New members, with steel or without, and new links are all seen by their nodes, which
        // `Add` marks. Members left out because their part was deleted don't count as a change.
        return std::ranges::count(isNew, true) || !changes.moved.empty() || !changes.missing.empty() || !changes.staying.empty() ||
               changes.takenIn || changes.changed || changes.deleted || changes.held || !changes.heldOtherwise.empty();
    }

private:
    bool IsWanted(int steel) const { return wanted.empty() || wanted.contains(steel); }

    void Compare(const ExchangeMember_s& member, const ExchangeMember_s& known) {
        // Parts that weren't asked for are passed over here, so no later step finds anything of
        // the file for them.
        if (isLink(member) || isLink(known) || !IsWanted(known.steel)) return;
        inFile[AnalysisPartOf(known)].push_back(&member);
        if (known.ofFile) ofFile[known.ofFile].push_back(&member);
        there[known.steel].push_back(endsOf(read, member));
        if (!known.steel) return;
        Names_s& its = names[known.steel];
        its.here = &known;
        // A file that gives no name says nothing about it, so an empty one is no change. Pieces of
        // one part may have different names; the set keeps them all.
        if (!member.profile.empty()) its.profiles.insert(oneOfTwins(member.profile));
        if (!member.material.empty()) its.materials.insert(member.material);
    }

    // What the engineer hasn't changed of parts that are gone here since they were sent doesn't come back, nor do the links to it.
    void LeaveDeleted(Members_t& added) {
        const std::map<std::string, Known_c::Part_s> deleted = Known_c(model).Deleted();
        std::set<std::string> guids;
        std::set<int> nodes;
        const auto isDeleted = [&](const ExchangeMember_s* member) {
            const auto isIt = [&](const auto& one) {
                const Known_c::Part_s& part = one.second;
                // Three things must agree with what was sent: profile, material and place. If the
                // engineer has changed one of them, the member counts as new and comes in.
                return oneOfTwins(member->profile) == part.profile && member->material == part.material &&
                       part.HasOn(endsOf(read, *member));
            };
            const auto part = isLink(*member) ? deleted.end() : std::ranges::find_if(deleted, isIt);
            if (part == deleted.end()) return false;
            guids.insert(part->first);
            nodes.insert(std::begin(member->node), std::end(member->node));
            return true;
        };
        std::erase_if(added, isDeleted);
        // Counts parts, not members: two pieces of one part have one GUID.
        changes.leftDeleted = guids.size();
        const auto forget = [&nodes](const ExchangeMember_s* member) {
            for (const int node : member->node) nodes.erase(node);
        };
        // Of the nodes of the members left out, those that a known member or a remaining new one
        // uses are taken off the list again. The rest belonged to the deleted parts alone.
        for (const auto& [id, members] : inFile) std::ranges::for_each(members, forget);
        for (const ExchangeMember_s* const member : added)
            if (!isLink(*member)) forget(member);
        // Just links can fall here, as the nodes of the other members were taken off the list
        // above. A link between nodes 7 and 12 goes if 12 was used by nothing but a deleted part.
        std::erase_if(added, [&nodes](const ExchangeMember_s* member) {
            return std::ranges::any_of(member->node, [&nodes](int node) { return nodes.contains(node); });
        });
    }

    void Add(const ExchangeMember_s& member, bool asSteel) {
        // Links mark their nodes as well, so a support at the far end of a new link is added, too.
        for (const int node : member.node) isNew[static_cast<size_t>(node)] = true;
        const Ends_t ends = endsOf(read, member);
        if (isLink(member)) {
            links.push_back(&member);
        } else if (asSteel) {
            ImportedMember_s& added = changes.added.emplace_back();
            added.start = ends[0] / metre;
            added.end = ends[1] / metre;
            added.orientation = member.up;
            added.profile = oneOfTwins(member.profile);
            added.material = member.material;
            added.name = member.partName;
            // Must be added together with `changes.added`: `FinishImport` finds the releases of a
            // member by the same index.
            changes.releases.push_back({member.release[0], member.release[1]});
        } else {
            db_analysis_part_s part;
            part.analysisModel = model.GetId();
            part.ownBars = {ends[0], ends[1]};
            part.ownUp = member.up;
            part.profile = member.profile;
            part.material = member.material;
            part.start.connection = member.release[0];
            part.end.connection = member.release[1];
            state().model->SetAttribute(db().Insert(part), cameWithFile, "1");
        }
    }

    void CompareSteel() {
        const Known_c sent(model);
        for (const auto& [part, pieces] : piecesOf(own)) {
            if (!IsWanted(part)) continue;
            // This is the entry in `there`, by steel part, and not the field `inFile`, which goes
            // by analysis parts.
            const auto inFile = there.find(part);
            if (inFile == there.end()) {
                changes.missing.push_back(part);
                continue;
            }
            const Vector_c way = wayOfPart(part, pieces);
            const Ends_t member = wholeOf(inFile->second, way), line = endsOfPart(part);
            // For a part of which nothing was sent, the present state counts as the known one.
            // Then nothing has moved here since, and every difference from the file becomes a
            // move.
            const std::optional<Ends_t> by = waysTo(member, line, sent.Of(part).value_or(Known_c::Part_s{wholeOf(pieces, way), line}));
            constexpr double straight = 10;  // beside what it has here, where nodes may lie beside its axis, too
            // With nodes 3 mm off the axis here, 12 mm in the file still passes as straight and 14
            // mm doesn't. A part that the file has bent can't be followed by moving its two ends,
            // so it stays.
            const bool isBentThere = bendOf(inFile->second, member) > bendOf(pieces, wholeOf(pieces, way)) + straight;
            if (!by || isBentThere)
                changes.staying.push_back(part);
            else if (*by != Ends_t())
                changes.moved.push_back({part, *by, member});
        }
    }

    void CompareNames() {
        const Known_c sent(model);
        const auto add = [](std::vector<ImportedChanges_s::Renamed_s>& renamed, int part, const std::string& here,
                            const std::set<std::string>& inFile, const std::string& before) {
            // Reported unless the file has exactly the one name that the part has here. With
            // IPE300 here, IPE300 and IPE330 on two pieces are reported together.
            if (!inFile.empty() && inFile != std::set{here}) renamed.push_back({part, here, before, {inFile.begin(), inFile.end()}});
        };
        for (const auto& [part, its] : names) {
            const Known_c::Part_s before = sent.Of(part).value_or(Known_c::Part_s());
            add(changes.profiles, part, oneOfTwins(its.here->profile), its.profiles, before.profile);
            add(changes.materials, part, its.here->material, its.materials, before.material);
        }
    }

    // Members without steel have nothing but what a file tells of them. What it leaves out goes, unless it is of another hall.
    void FollowFile() {
        std::map<int, std::vector<Ends_t>> standing;
        for (const ExchangeMember_s& member : own.members)
            if (member.ofFile) standing[member.ofFile].push_back(endsOf(own, member));
        // Half of the members that stand here have to be found in the file before others may go.
        // Of 10, 5 are enough and 4 are not: then it is taken for a file of something else and
        // nothing is deleted.
        const bool isNextFile = 2 * ofFile.size() >= standing.size();
        for (const auto& [id, pieces] : standing) {
            const auto inFile = ofFile.find(id);
            if (inFile != ofFile.end())
                changes.changed += BecomeAsInFile(id, pieces, inFile->second);
            else if (std::string text; isNextFile && wanted.empty() && state().model->GetAttribute(id, cameWithFile, text))
                changes.deleted += db().Erase(id);  // others were made here
        }
    }
    // Works on a copy and writes it back just when something differs. Names that the file leaves
    // empty stay as they are, and ends that are less than 1 mm off keep their exact coordinates.
    // The way is that of the model, so start and end don't change places when the file has the
    // member turned.
    bool BecomeAsInFile(int id, const std::vector<Ends_t>& pieces, const std::vector<const ExchangeMember_s*>& members) {
        db_analysis_part_s part = *db().Get<db_analysis_part_s>(id);
        const std::string profile = part.profile, material = part.material;
        const Vector_c way = wayOf(pieces);
        std::vector<Ends_t> inFile;
        for (const ExchangeMember_s* const member : members) inFile.push_back(endsOf(read, *member));
        const Ends_t ends = wholeOf(inFile, way);
        const bool hasMoved = distanceOf(ends, wholeOf(pieces, way)) >= samePlace;
        if (hasMoved) part.ownBars = {ends[0], ends[1]};
        if (!members.front()->profile.empty()) part.profile = members.front()->profile;
        if (!members.front()->material.empty()) part.material = members.front()->material;
        return (hasMoved || part.profile != profile || part.material != material) && db().Update(part);
    }

    // Steel members are found through their part, the others bear the number of their analysis
    // part themselves.
    int AnalysisPartOf(const ExchangeMember_s& member) const { return member.steel ? model.FindPart(member.steel) : member.ofFile; }
    std::map<int, Members_t> MembersOf(const Exchange_s& of) const {
        std::map<int, Members_t> members;
        for (const ExchangeMember_s& member : of.members)
            if (!isLink(member)) members[AnalysisPartOf(member)].push_back(&member);
        return members;
    }
    // With steel the direction follows the part, so it has the same sense for the model before and
    // after the import. Without steel it is that of the first member, which must exist.
    static Vector_c WayOf(int analysisPart, const Members_t& members, const Exchange_s& of) {
        const std::vector<Ends_t> first{endsOf(of, *members.front())};
        const int steel = db().Get<db_analysis_part_s>(analysisPart)->part;
        return steel ? wayOfPart(steel, first) : wayOf(first);
    }

    // Supports and hinges that the file has otherwise than the one that was sent come here, unless they were changed here, too.
    void HoldAsInFile(const Frame_s& frame) {
        const Holds_c holds(own), holdsThere(read);
        const Known_c sent(model);
        std::map<int, std::vector<End_s>> endsAt;  // nodes
        std::map<int, HeldEnd_s> supports;         // nodes, and what the file has there
        for (const auto& [id, pieces] : MembersOf(own)) {
            const auto* const part = db().Get<db_analysis_part_s>(id);
            const auto its = inFile.find(id);
            // Parts whose own line has more than two points are passed over, and those that the
            // file doesn't have.
            if (!part || part->ownBars.size() > 2 || its == inFile.end()) continue;
            const Vector_c way = WayOf(id, pieces, own);
            const HeldEnds_t here = holds.Of(pieces, way), there = holdsThere.Of(its->second, way);
            const std::optional<Known_c::Part_s> known = part->part ? sent.Of(part->part) : std::nullopt;
            // If nothing is known of how the part was held, its present state stands for it, and
            // every difference is the file's.
            std::istringstream before(known && !known->held.empty() ? known->held : TextOf(here));
            const size_t staying = changes.heldOtherwise.size();
            for (const size_t end : {0u, 1u}) {
                std::string support, release;
                before >> support >> release;
                // Noted for each end, changed or not: a support belongs to a node, and
                // `SupportParts` chooses among all ends that meet there. That is why supports wait
                // until this loop is through, while releases, which concern one end, are set at
                // once.
                endsAt[here[end].node].push_back({id, end});
                if (Comes(part->part, here[end].support, support, there[end].support)) supports[here[end].node] = there[end];
                if (Comes(part->part, here[end].release, release, there[end].release)) Release({id, end}, there[end].joined);
            }
            // Without a conflict the file's state becomes the known one. If the same file comes
            // again after the user has changed something here, it then has nothing new to say and
            // the user's change stays. After a conflict the old record remains, so it is noticed
            // again.
            if (known && known->held != TextOf(there) && changes.heldOtherwise.size() == staying) {
                Known_c::Part_s now = *known;
                now.held = TextOf(there);
                sent.Receive(part->part, now);
            }
        }
        for (const auto& [node, wanted] : supports) {
            for (const End_s& at : endsAt[node]) heldAnew.insert(at.part);
            ++changes.held;
            // A node that was inserted by hand goes first; the ends of the parts get the support
            // only if there is none in that place.
            if (!SupportOwnNode(frame, own.nodes[static_cast<size_t>(node)].at, wanted)) SupportParts(endsAt[node], wanted);
        }
    }
    struct End_s {
        int part;  // of the analysis
        size_t end;
        // Gives a reference into the record passed in, so the caller has to write that record
        // back.
        static db_end_condition_s& Of(db_analysis_part_s& part, size_t end) { return end ? part.end : part.start; }
    };
    // Compares three states. With "000000" before and here, "000111" in the file comes. If it is
    // "000011" here by now, both sides have changed it: the part is noted and the file's state
    // doesn't come. If the file agrees with either of the two, there is nothing to do.
    bool Comes(int part, const std::string& here, const std::string& before, const std::string& there) {
        const auto isAlike = [this](const std::string& a, const std::string& b) { return AreHeldAlike(a, b, read.tellsSprings); };
        if (isAlike(there, before) || isAlike(there, here)) return false;
        if (!isAlike(here, before)) changes.heldOtherwise.push_back(part);
        return isAlike(here, before);
    }
    void Release(const End_s& at, const Restraint_s& as) {
        db_analysis_part_s part = *db().Get<db_analysis_part_s>(at.part);
        End_s::Of(part, at.end).connection = as;
        db().Update(part);
        heldAnew.insert(at.part);
        ++changes.held;
    }
    static void SupportParts(std::vector<End_s>& ends, const HeldEnd_s& wanted) {  // that meet there
        const auto rank = [](const End_s& at) {                                    // who has the support, or else would
            db_analysis_part_s part = *db().Get<db_analysis_part_s>(at.part);
            constexpr int column = 1;
            // An end that has the support already is first, then one of a column, then the rest;
            // the stable sort keeps equal ones in their order.
            return End_s::Of(part, at.end).kind == 1 ? 0 : part.analysisClass == column ? 1 : 2;
        };
        std::ranges::stable_sort(ends, {}, rank);
        const bool isHeld = wanted.support != "-";
        for (const End_s& at : ends) {
            db_analysis_part_s part = *db().Get<db_analysis_part_s>(at.part);
            db_end_condition_s& condition = End_s::Of(part, at.end);
            if (isHeld) condition.support = wanted.how;
            // When the support is taken away, the ends that had it are written and the loop goes
            // on through all of them. When it is set, the first end is written even if it was
            // supported before, as the support itself may be another, and the others are left
            // alone.
            if (std::exchange(condition.kind, isHeld) != isHeld || isHeld) db().Update(part);
            if (isHeld) return;
        }
    }
    static bool SupportOwnNode(const Frame_s& frame, const Vector_c& at, const HeldEnd_s& wanted) {  // that was inserted by hand
        for (const Node_s& node : frame.nodes) {
            const auto* const known = node.record ? db().Get<db_analysis_node_s>(node.record) : nullptr;
            if (!known || geometry::Distance(node.at, at) > samePlace) continue;
            db_analysis_node_s held = *known;
            held.supported = wanted.support != "-";
            // When the support goes, its values stay in the record and just the mark is cleared.
            if (held.supported) held.support = wanted.how;
            return db().Update(held);
        }
        return false;
    }

    void AddSupports() {
        for (size_t i = 0; i < read.nodes.size(); ++i) {
            const ExchangeNode_s& given = read.nodes[i];
            // Nodes that no new member or link touches are left out; supports of known members
            // come by `HoldAsInFile`.
            if (!isNew[i] || !given.supported) continue;
            coAnalysisNode_c node;
            node.SetPosition(given.at);
            node.SetSupported(true);
            node.SetSupport(given.support);
            // Without directions of its own the vector has no length and the node keeps its
            // default frame. A unit vector is well above the limit.
            if (geometry::Length(given.x) > 0.5) node.SetFrame({{}, given.x, given.y});
            model.InsertNode(node);
        }
    }

    void AddLinks() {
        for (const ExchangeMember_s* const link : links) {
            const Ends_t ends = endsOf(read, *link);
            const auto* const made = db().Get<db_analysis_nodelink_s>(model.CreateNodeLink(ends[0], ends[1]));
            // A link without any release stays as `CreateNodeLink` has made it.
            if (!made || (link->release[0] == Restraint_s() && link->release[1] == Restraint_s())) continue;
            db_analysis_nodelink_s released = *made;
            released.hasReleases = true;
            released.releaseA = link->release[0];
            released.releaseB = link->release[1];
            // Square to both the link and its up direction: with up along z and the link along x
            // this is y.
            released.localY = geometry::Cross(link->up, ends[1] - ends[0]);
            db().Update(released);
        }
    }

    AnalysisModel_i& model;
    const Exchange_s own;
    const Exchange_s& read;
    const std::set<int> wanted;  // empty: all
    ImportedChanges_s& changes;
    std::vector<bool> isNew;                     // nodes
    std::vector<const ExchangeMember_s*> links;  // new ones
    Pieces_t there;                              // in the file
    struct Names_s {
        const ExchangeMember_s* here = nullptr;
        std::set<std::string> profiles, materials;  // in the file
    };
    std::map<int, Names_s> names;                                // by part
    std::map<int, std::vector<const ExchangeMember_s*>> ofFile;  // in the file, by analysis parts without steel
    std::map<int, Members_t> inFile;                             // by all analysis parts
    std::set<int> heldAnew;                                      // analysis parts
};

// The user may have taken only some steel into the analysis model. What else the file has of it would stand there twice.
Ids_t partsBeside(AnalysisModel_i& model, const Exchange_s& read) {
    std::set<std::string> keys;
    for (const ExchangeMember_s& member : read.members) keys.insert(member.key);
    Ids_t parts = db().Ids(DB_PART);
    // A part is recognised by the key of its first piece.
    std::erase_if(parts, [&](int id) { return model.HasPart(id) || !keys.contains(KeyOf(id, 1)); });
    return parts;
}

}  // namespace

bool AnalysisModel_i::HasImportChanged() { return data->hasImportChanged; }
const ImportedChanges_s& AnalysisModel_i::GetImportedChanges() { return data->importedChanges; }

int AnalysisModel_i::Import(int format, const std::string& path, const Ids_t& wanted) {
    // Stands as the answer if the method returns early just below; `Read` then puts its own
    // problem in place, and a file with members clears it.
    data->transferProblem = "the format is not known";
    data->transferNote.clear();
    data->importedChanges = {};
    if (!GetId() || (format != CIS2 && format != IFC)) return 0;
    // Stays in force until the method returns, so that reading, matching and writing all happen in
    // it.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::optional<step::File_c> file = step::File_c::Read(path, &data->transferProblem);
    if (!file) return 0;
    const Exchange_s read = format == IFC ? ReadIfc(*file) : ReadCis2(*file);
    data->transferProblem = read.members.empty() ? "the file has no members of an analysis model" : "";
    if (read.members.empty()) return 0;

    // Has to happen before `Import_c` is made, which takes its picture of the model at once. Then
    // these parts are found by their keys instead of being added a second time. With a choice of
    // parts or a model without steel nothing is taken in.
    const Ids_t beside = wanted.empty() && !GetParts().empty() ? partsBeside(*this, read) : Ids_t();
    if (!beside.empty() && AddObjects(beside, false)) data->importedChanges.takenIn = beside.size();
    Import_c import(*this, data->Frame(), read, wanted, data->importedChanges);
    import.Run(data->Frame());
    // The frame is asked for again, after `Run` has changed the records. This also has to come
    // before `HasChanged`, which counts the parts held otherwise.
    if (import.HasHeldAnew()) import.CompareHolds(data->Frame());
    data->hasImportChanged = import.HasChanged();
    // The number of members in the file, whether they brought a change or not.
    return static_cast<int>(read.members.size());
}

// To be called when the caller has made and moved the steel that `Import` proposed. `made` must
// have the order of `changes.added`, as its parts are matched with members and releases by index.
void AnalysisModel_i::FinishImport(const Ids_t& made, const Ids_t& moved) {
    // First, because `FindPart` below looks for the analysis parts of the new steel.
    AddObjects(made, false);
    const Known_c known(*this);
    const ImportedChanges_s& changes = data->importedChanges;
    for (size_t i = 0; i < std::min(made.size(), changes.added.size()); ++i) {
        const auto* const part = db().Get<db_analysis_part_s>(FindPart(made[i]));
        if (!part) continue;
        db_analysis_part_s released = *part;
        released.start.connection = changes.releases[i][0];
        released.end.connection = changes.releases[i][1];
        db().Update(released);
        const ImportedMember_s& added = changes.added[i];
        // How the part is held is left empty, so the next import takes its state here as the known
        // one.
        known.Receive(made[i], {{added.start * metre, added.end * metre}, endsOfPart(made[i]), added.profile, added.material});
    }
    for (const auto& [part, by, member] : changes.moved) {
        // Moves that the caller didn't carry out keep their old record and are proposed again by
        // the next import.
        if (!std::ranges::count(moved, part)) continue;
        Known_c::Part_s now = known.Of(part).value_or(Known_c::Part_s());
        // Member and part are renewed together, as `waysTo` compares both with the record. After a
        // move by 50 the same file gives a change of 0 instead of another 50.
        now.member = member;
        now.part = endsOfPart(part);
        known.Receive(part, now);
    }
}

void AnalysisModel_i::TakeImportedProfiles(const Ids_t& parts) {
    const Known_c known(*this);
    for (const ImportedChanges_s::Renamed_s& renamed : data->importedChanges.profiles) {
        std::optional<Known_c::Part_s> now = std::ranges::count(parts, renamed.part) ? known.Of(renamed.part) : std::nullopt;
        // With several names in the file there is no single one to note, so the record stays as it
        // was. The same goes for parts of which nothing is known.
        if (!now || renamed.there.size() > 1) continue;
        now->profile = renamed.there.front();
        known.Receive(renamed.part, *now);
    }
}

std::vector<SentMember_s> AnalysisModel_i::GetSentMembers() {
    const Known_c known(*this);
    std::vector<SentMember_s> sent;
    for (const int part : GetParts())
        if (const auto one = known.Of(part)) sent.push_back({part, db().Find(part)->guid.Text(), one->member, one->part, one->pieces});
    // Parts that are gone have no number any more and are given as 0, with their GUID to tell them
    // apart.
    for (const auto& [guid, one] : known.Deleted()) sent.push_back({0, guid, one.member, one.part, one.pieces});
    return sent;
}

// The temporary object reads the former file before it is overwritten, so the count goes on and
// deleted parts are carried over.
void RememberSent(AnalysisModel_i& model, const Exchange_s& members) { Known_c(model).Send(members); }

}  // namespace analysis
