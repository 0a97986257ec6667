#include "exchange/api/next_file.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <iterator>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <tuple>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/model/copied.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/lying_there.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/import_list.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/parts.h"
#include "fundora/conversion.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"
#include "model/components/steel_beside.h"
#include "voluma/query_interface.h"

using model::store::Db;

namespace {

constexpr const char* markName = model::objects::ImportedAttribute;  // and of the project: what the last files had
constexpr int project = 7;
constexpr double mostMoved = 1000;  // of a member that is the same one still
constexpr size_t fewestAlike = 3;   // less are so by chance
using Cell_t = std::array<int64_t, 3>;

Ids_t partsInModel() { return productmodel::Structural().ObjectIds(DB_PART); }

std::vector<Cell_t> rounded(const std::vector<Vector_c>& points, double step) {        // whichever way they run
    const auto whole = [step](double mm) { return std::llround(mm / step + 0.123); };  // few lengths end there
    std::vector<Cell_t> cells;
    for (const Vector_c& p : points) cells.push_back({whole(p.x), whole(p.y), whole(p.z)});
    std::ranges::sort(cells);
    return cells;
}

std::vector<Vector_c> cornersOf(int object) {
    const solids::SolidMode mode(solids::ModeBody);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(object);
    return solid ? std::vector<Vector_c>(solid->vertices.begin(), solid->vertices.end()) : std::vector<Vector_c>();
}

bool areAtSamePlaces(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {
    constexpr double tolerance = 1;
    return a.size() == b.size() &&
           std::ranges::is_permutation(a, b, [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) <= tolerance; });
}

struct Ends_s {                // of a straight member, as it is cut, whoever has cut it: in the middle of its section
    std::vector<Vector_c> at;  // none: it is no such member
    std::array<double, 2> setbacks{};
    std::vector<Vector_c> uncut;
    Vector_c height;  // of its section
};

Ends_s endsOf(const db_part_s& part) {
    qzMemberAxis_s axis;
    if (part.radius != 0 || part.contour.size() > 2 || !qzFindMemberAxis(part, axis)) return {};
    Ends_s ends{{axis.start + axis.ToMiddle(), axis.end + axis.ToMiddle()}, {}, {}, axis.y};
    ends.uncut = ends.at;
    const std::array cuts = qzFindCutEnds(part, {ends.at[0], ends.at[1]});
    for (const size_t end : {0, 1})
        if (ends.setbacks[end] = cuts[end].setback; cuts[end].setback != 0) ends.at[end] = cuts[end].at;
    return ends;
}
Ends_s endsOf(int part) { return endsOf(*Db().Get<db_part_s>(part)); }

bool areCutAlike(int part, int other) {
    constexpr double tolerance = 1;
    const Ends_s a = endsOf(part), b = endsOf(other);
    const auto isSame = [&](size_t end) { return std::abs(a.setbacks[end] - b.setbacks[end]) <= tolerance; };
    return !a.at.empty() && !b.at.empty() && isSame(0) && isSame(1);
}

// What two members have beside their axes, however long they are.
bool haveSameSection(const std::vector<Vector_c>& body, const std::vector<Vector_c>& other, const std::vector<Vector_c>& ends) {
    const Vector_c x = geometry::Normalised(ends[1] - ends[0]);
    const auto across = [&](std::vector<Vector_c> points) {
        for (Vector_c& p : points) p = p - ends[0] - x * geometry::Dot(p - ends[0], x);
        return points;
    };
    return areAtSamePlaces(across(body), across(other));
}

void sortOnce(Ids_t& ids) {
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
}

std::string sentence(const char* name, size_t count, const std::string& which = "") {
    size_t position = 0;
    std::string text = msgGetText("info", name);
    msgPutArgument(text, position, std::to_string(count));
    if (!which.empty()) msgPutArgument(text, position, which);
    return count ? text + ' ' : "";
}

Ids_t ownCuts(int part) {  // holes, notches and fitted ends that no connection has made
    Ids_t cuts;
    for (const int type : {DB_ANTIMATERIAL, DB_FITTING, DB_CUT})
        for (const int cut : Db().Referrers(part, type)) {
            const auto* volume = Db().Get<db_part_s>(cut);
            if (Db().Find(cut)->father == Db().Find(part)->father && (!volume || volume->part == part)) cuts.push_back(cut);
        }
    return cuts;
}

std::unique_ptr<coPart_c> openPart(int id) {
    std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
    auto* const part = dynamic_cast<coPart_c*>(object.get());
    if (part) object.release();
    return std::unique_ptr<coPart_c>(part);
}

constexpr char noProfile = 'p', noGrade = 'g';  // what a file may not tell

bool tells(const std::string& untold, char what) { return untold.find(what) == untold.npos; }

uint64_t hashOf(std::string_view bytes, uint64_t hash = 14695981039346656037u) {
    for (const char c : bytes) hash = (hash ^ uint8_t(c)) * 1099511628211u;
    return hash;
}

// What can be changed of a part, each by itself: one word for each.
enum Aspect_e : size_t { Profile, Grade, Place, Contour, Cuts, Ends, End = Ends + 6 };  // Ends: their coordinates
constexpr size_t middle = End;           // where the section lies, however its place is told; earlier versions wrote none
constexpr size_t setbacks = middle + 1;  // of both ends as an export told them, whoever had cut them; neither did these
constexpr size_t axis = setbacks + 2;    // these ends, and where the height of the section points; nor these
constexpr char bentSign[] = "bent";      // stands there in their place, before where a bent part began, and its straight pieces
using Words_t = std::vector<std::string>;

Words_t wordsIn(const std::string& text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

std::string word(const std::string& text) { return tools::FormatText("%08x", unsigned(hashOf(text))); }

Words_t wordsOf(int id) {
    const auto* const part = Db().Get<db_part_s>(id);
    const auto numbers = [](std::initializer_list<double> all) {
        std::string text;
        for (const double number : all) text += tools::FormatText("%lld ", std::llround(number * 100 + 0.123));
        return text;
    };
    const auto& [plane, rotation, depth, planeOffset, rotationOffset, depthOffset, d1, d2] = part->place;
    std::string place = numbers({part->up.x, part->up.y, part->up.z, double(plane), double(rotation), double(depth), planeOffset,
                                 rotationOffset, depthOffset, d1[0], d1[1], d1[2], d2[0], d2[1], d2[2]});
    std::string contour = numbers({part->radius, double(part->curvePlane)});
    for (const db_corner_s& c : part->contour) contour += numbers({c.p.x, c.p.y, c.p.z, double(c.chamfer), c.x, c.y, c.dz1, c.dz2});
    std::set<std::string> cuts;
    for (const int cut : ownCuts(id)) {
        std::string text;
        if (const auto* const fitting = Db().Get<db_cut_s>(cut)) {
            const auto& [origin, x, other] = fitting->p;
            const Vector_c normal = geometry::Normalised(geometry::Cross(x - origin, other - origin));
            text = numbers({normal.x, normal.y, normal.z, geometry::Dot(origin, normal)});
        } else {
            for (const auto& [x, y, z] : rounded(cornersOf(cut), 1)) text += numbers({double(x), double(y), double(z)});
        }
        cuts.insert(text);
    }
    std::string allCuts;
    for (const std::string& text : cuts) allCuts += text + '|';
    Words_t words{word(part->profile), word(part->material), word(place), word(contour), word(allCuts)};
    for (const int end : {part->start, part->end}) {
        const auto* const point = Db().Get<db_point_s>(end);
        const Vector_c p = point ? point->p : Vector_c();
        for (const double mm : {p.x, p.y, p.z}) words.push_back(std::to_string(std::llround(mm + 0.123)));
    }
    model::objects::PartAxes_s axes;
    if (part->contour.empty() && model::objects::PlacePart(*part, axes)) {
        const Vector_c start = axes.frame.start - axes.a, end = axes.frame.end - axes.b, &height = axes.frame.y;
        place = numbers({start.x, start.y, start.z, end.x, end.y, end.z, height.x, height.y, height.z});
    }
    words.push_back(word(place));
    return words;
}

// And where its steel ends, for files that have it by another line.
Words_t wordsWithAxisOf(int id) {
    Words_t words = wordsOf(id);
    const Ends_s ends = endsOf(id);
    for (const double setback : ends.setbacks) words.push_back(tools::FormatText("%.1f", setback));
    if (!ends.at.empty())
        for (const Vector_c& v : {ends.at[0], ends.at[1], ends.height})
            for (const double mm : {v.x, v.y, v.z}) words.push_back(tools::FormatText("%.4f", mm));
    return words;
}

bool areAlike(size_t aspect, const Words_t& a, const Words_t& b) {
    return a[aspect] == b[aspect] || (aspect == Place && std::min(a.size(), b.size()) > middle && a[middle] == b[middle]);
}

std::string endsIn(const Words_t& words) {
    std::string text;
    for (size_t i = Ends; i < End; ++i) text += words[i] + ' ';
    return text;
}

// A file may tell as cuts of the part what its connections had cut. They cut it elsewhere when it has got longer since.
bool isCutAsSent(int part, const Words_t& sent) {
    constexpr double tolerance = 1;
    const Ends_s ends = endsOf(part);
    if (sent.size() < setbacks + 2 || ends.at.empty()) return false;
    for (const size_t end : {0, 1})
        if (std::abs(ends.setbacks[end] - std::strtod(sent[setbacks + end].c_str(), nullptr)) > tolerance) return false;
    return std::ranges::all_of(ownCuts(part), [](int cut) { return Db().Get<db_cut_s>(cut) != nullptr; });
}

// The other firm's connections have cut it, where ours cut it, too.
bool isCutByConnections(int part, int earlier) {
    std::vector<Vector_c> ours;
    for (const int type : {DB_FITTING, DB_CUT})
        for (const int id : Db().Referrers(earlier, type))
            if (Db().Find(id)->father != Db().Find(earlier)->father) ours.push_back(model::objects::OutOf(*Db().Get<db_cut_s>(id)));
    const Ids_t cuts = ownCuts(part);
    return !cuts.empty() && std::ranges::all_of(cuts, [&ours](int id) {
        const auto* const plane = Db().Get<db_cut_s>(id);
        constexpr double sameEnd = 0.5;
        return plane && std::ranges::any_of(
                            ours, [out = model::objects::OutOf(*plane)](const Vector_c& own) { return geometry::Dot(out, own) > sameEnd; });
    });
}

bool isElsewhere(const Words_t& now, const Words_t& before) {
    return before.size() >= End && (now[Contour] != before[Contour] || !std::equal(&now[Ends], &now[Ends] + 6, &before[Ends]));
}

using Taken_t = std::array<bool, End>;  // what the engineer has changed

// Both may have changed a part, but not the same of it in different ways: else the user has to choose. `before`: what the engineer knows of
// it, from his last file and from that which he has got; `sent`: and from others that he may have had instead.
std::optional<Taken_t> changesBeside(const Words_t& mine, const std::vector<Words_t>& before, const std::vector<Words_t>& sent,
                                     const Words_t& next, const std::string& untold) {
    if (before.empty()) return std::nullopt;
    const auto isAmong = [](const std::vector<Words_t>& some, size_t aspect, const Words_t& words) {
        return std::ranges::any_of(some, [&](const Words_t& known) { return areAlike(aspect, words, known); });
    };
    const auto isKnown = [&](size_t aspect, const Words_t& words) { return isAmong(before, aspect, words); };
    Taken_t taken{};
    for (size_t i = 0; i < End; ++i) {
        if ((i == Grade && !tells(untold, noGrade)) || ((i == Profile || i == Place) && !tells(untold, noProfile))) continue;
        taken[i] = !isKnown(i, next) && !isAmong(sent, i, next) && !areAlike(i, next, mine);
        if (taken[i] && !isKnown(i, mine)) return std::nullopt;
    }
    if (taken[Place] && !isKnown(Profile, mine)) return std::nullopt;  // that place is the other profile's
    const bool isElsewhere = std::any_of(taken.begin() + Contour, taken.end(), std::identity());
    const bool hasOwnCuts = mine[Cuts] != word("") && !isKnown(Cuts, mine);
    if (isElsewhere && hasOwnCuts) return std::nullopt;  // they would stay behind
    return taken;
}

using Line_t = std::vector<Vector_c>;

// What was cut from a part goes along with it, and planes at its ends with these.
void moveCuts(const Ids_t& cuts, const Line_t& was, const Line_t& now) {
    if (was.empty() || now.empty()) return;
    const std::array by{now.front() - was.front(), now.back() - was.back()};
    const bool isFirstLess = geometry::Length(by[0]) < geometry::Length(by[1]);
    for (const int cut : cuts) {
        const auto* const plane = Db().Get<db_cut_s>(cut);
        const bool isAtStart =
            plane ? geometry::Distance(plane->p[0], was.front()) < geometry::Distance(plane->p[0], was.back()) : isFirstLess;
        constexpr double least = 0.05;
        if (const Vector_c& way = by[isAtStart ? 0 : 1]; geometry::Length(way) > least) models().MoveObjects({cut}, way);
    }
}

// The earlier part gets size, place and cuts of the new one, which goes. Whatever else the user has made of it stays.
bool becomes(int earlier, int next, const std::string& untold, const Taken_t& taken) {
    const std::unique_ptr<coPart_c> to = openPart(earlier), from = openPart(next);
    if (!to || !from || to->Record().kind % 10 != from->Record().kind % 10 || model::objects::IsLocked(earlier)) return false;
    db_part_s& part = to->Record();
    const db_part_s& file = from->Record();
    const bool areOfConnections = ownCuts(earlier).empty() && areCutAlike(earlier, next);  // the ends, back from a file of the user's
    Vector_c own[2], ends[2];
    if (file.contour.empty()) {
        if (!to->GetPoints(own[0], own[1]) || !from->GetPoints(ends[0], ends[1])) return false;
        for (const size_t end : {0, 1}) {
            const bool* const isTaken = &taken[Ends + 3 * end];
            const Vector_c mine = geometry::ToGlobal(own[end]), his = geometry::ToGlobal(ends[end]);
            ends[end] = geometry::ToLocal({isTaken[0] ? his.x : mine.x, isTaken[1] ? his.y : mine.y, isTaken[2] ? his.z : mine.z});
        }
        if (!to->SetPoints(ends[0], ends[1])) return false;
    }
    if (taken[Grade] && tells(untold, noGrade)) part.material = file.material;
    if (taken[Profile] && tells(untold, noProfile)) part.profile = file.profile;
    if (taken[Place] && tells(untold, noProfile)) {
        part.up = file.up;
        part.place = file.place;
    }
    if (taken[Contour]) {
        part.contour = file.contour;
        part.radius = file.radius;
        part.curvePlane = file.curvePlane;
    }
    Ids_t cuts = ownCuts(earlier), cutsOfFile = ownCuts(next);
    const auto isPlane = [](int id) { return Db().Get<db_cut_s>(id) != nullptr; };
    if (areOfConnections) std::erase_if(cutsOfFile, isPlane);
    const Line_t was = models().GetReferenceLine(earlier);
    if (!to->Modify()) return false;
    const bool tellsHoles = models().IsPlate(earlier) || !std::ranges::all_of(cutsOfFile, isPlane);
    const auto replaced = std::ranges::partition(cuts, [&](int cut) { return !taken[Cuts] || (!tellsHoles && !isPlane(cut)); });
    for (const int cut : replaced) models().DeleteObject(cut);
    cuts.erase(replaced.begin(), replaced.end());
    moveCuts(cuts, was, models().GetReferenceLine(earlier));
    if (!taken[Cuts]) return models().DeleteObject(next);
    for (const int id : cutsOfFile) {
        if (const auto* const volume = Db().Get<db_part_s>(id)) {
            db_part_s cut = *volume;
            cut.part = earlier;
            Db().Update(cut);
        } else {
            db_cut_s cut = *Db().Get<db_cut_s>(id);
            cut.part = earlier;
            Db().Update(cut);
        }
    }
    return models().DeleteObject(next);
}

Line_t wholeLineOf(int part) {  // with what its ends stand out
    Line_t line = models().GetReferenceLine(part);
    if (line.size() != 2) return line;
    const Vector_c way = geometry::Normalised(line[1] - line[0]);
    const db_place_s& place = Db().Get<db_part_s>(part)->place;
    line[0] += way * place.d1[0];
    line[1] += way * place.d2[0];
    return line;
}

constexpr double sameLine = 10;

// A column of a tower that gets higher is the same, however much.
bool hasOtherHead(Line_t now, Line_t was) {
    constexpr double most = 0.5;  // of its height: else it goes through another storey
    for (Line_t* const line : {&now, &was}) {
        if (line->size() != 2 || std::hypot(line->back().x - line->front().x, line->back().y - line->front().y) > sameLine) return false;
        if (line->front().z > line->back().z) std::swap(line->front(), line->back());
    }
    const double height = was[1].z - was[0].z;
    return geometry::Distance(now[0], was[0]) < sameLine && std::abs(now[1].z - was[1].z) < most * height;
}

// Both can't stand there. What only lies near an earlier part may be new.
bool isInPlaceOf(int part, int earlier) {
    const Line_t now = models().GetReferenceLine(part), was = models().GetReferenceLine(earlier);
    const auto isEndOfBoth = [&was](const Vector_c& p) {
        return std::ranges::any_of(was, [&p](const Vector_c& q) { return geometry::Distance(p, q) < sameLine; });
    };
    if (now.size() != was.size() || std::ranges::any_of(now, isEndOfBoth)) return true;
    Vector_c by;
    for (size_t i = 0; i < now.size(); ++i) by += (now[i] - was[i]) * (1.0 / double(now.size()));
    if (const Vector_c x = geometry::Normalised(was.back() - was.front()); was.size() == 2) by = by - x * geometry::Dot(by, x);
    const Vector_c x = geometry::Normalised(was.back() - was.front()), height = endsOf(earlier).height;
    std::vector<Vector_c> ways{geometry::Normalised(by)};  // on which they may pass each other
    if (height != Vector_c()) ways = {height, geometry::Cross(x, height)};
    const std::vector<Vector_c> corners = cornersOf(earlier);
    return std::ranges::all_of(ways, [&](const Vector_c& way) {
        geometry::Extrema_c section;
        for (const Vector_c& p : corners) section.Add(Vector_c(geometry::Dot(p, way), 0, 0));
        return std::abs(geometry::Dot(by, way)) < std::max(sameLine, section.max.x - section.min.x);
    });
}

bool areInSamePart(const Vector_c& p, const Vector_c& q) {  // or at its face
    constexpr double gap = 40;
    geometry::Extrema_c both;
    both.Add(p);
    both.Add(q);
    return std::ranges::any_of(models().ObjectsInBox(both), [&](int id) {
        geometry::Extrema_c box;
        return models().GetExtrema(id, 0, box) && geo_extrema_contains_point(p, box, gap) && geo_extrema_contains_point(q, box, gap);
    });
}

// Where a member ends depends on what it meets.
bool areOneButForCuts(const Line_t& now, const Line_t& was) {
    if (now.size() != 2 || was.size() != 2) return false;
    constexpr double mostCut = 600, mostOther = 120, across = 2;  // mostOther: of what cuts it in both
    const Vector_c x = geometry::Normalised(was[1] - was[0]);
    const double most = std::min(mostCut, geometry::Distance(was[0], was[1]) / 4);
    const auto isNear = [&](const Vector_c& p, const Vector_c& q) {
        const double along = geometry::Dot(p - q, x);
        return std::abs(along) < most && geometry::Length(p - q - x * along) < across &&
               (std::abs(along) < mostOther || areInSamePart(p, q));
    };
    return (isNear(now[0], was[0]) && isNear(now[1], was[1])) || (isNear(now[0], was[1]) && isNear(now[1], was[0]));
}

constexpr char lineSign = '/';  // before the profile of a straight member, and its line: one word

std::string lineWord(int part, const std::string& untold) {
    std::string text = lineSign + (tells(untold, noProfile) ? word(Db().Get<db_part_s>(part)->profile) : "-");
    const Line_t ends = endsOf(part).uncut;
    for (const Vector_c& p : ends) text += tools::FormatText("/%.1f/%.1f/%.1f", p.x, p.y, p.z);
    return ends.empty() ? "" : text;
}

std::pair<std::string, Line_t> lineFrom(std::string text) {
    std::ranges::replace(text, lineSign, ' ');
    std::istringstream words(text);
    std::pair<std::string, Line_t> found;
    words >> found.first;
    for (Vector_c p; words >> p.x >> p.y >> p.z;) found.second.push_back(p);
    return found;
}

struct Way_s {
    double length;
    int part, earlier;
};

std::vector<std::pair<int, int>> nearest(std::vector<Way_s> ways) {  // each part once
    std::ranges::sort(ways, {}, [](const Way_s& way) { return std::tuple(way.length, way.part, way.earlier); });
    std::vector<std::pair<int, int>> found;
    std::unordered_set<int> taken;
    for (const Way_s& way : ways)
        if (!taken.contains(way.part) && !taken.contains(way.earlier)) {
            found.emplace_back(way.part, way.earlier);
            taken.insert({way.part, way.earlier});
        }
    return found;
}

Line_t endsFrom(const Words_t& words) {  // none: it had no such ends, or an earlier version wrote less
    if (words.size() < End) return {};
    const auto pointAt = [&words](size_t i) {
        const auto number = [&](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
        return Vector_c(number(i), number(i + 1), number(i + 2));
    };
    return {pointAt(Ends), pointAt(Ends + 3)};
}

// Here by an offset of its end, and in the file by its line
bool areBothLonger(int part, int earlier, const std::vector<Words_t>& known) {
    const Words_t mine = wordsOf(earlier);
    const auto isKnown = [&mine](const Words_t& words) { return areAlike(Place, mine, words); };
    const Line_t was = known.empty() ? Line_t() : endsFrom(known.front()), now = models().GetReferenceLine(part);
    if (was.size() != 2 || now.size() != 2 || std::ranges::any_of(known, isKnown)) return false;
    const Vector_c x = geometry::Normalised(was[1] - was[0]);
    const db_place_s& place = Db().Get<db_part_s>(earlier)->place;
    const auto isLonger = [&](size_t end) { return std::abs(geometry::Dot(now[end] - was[end], x)) > 1; };
    return (isLonger(0) && place.d1[0] != 0) || (isLonger(1) && place.d2[0] != 0);
}

struct Sent_s {                      // of a straight member, as an export has told it
    std::array<Vector_c, 2> points;  // by which it was placed,
    Line_t ends;                     // and where its steel ended, in the middle of its section
    Vector_c height;
    std::array<double, 2> setbacks;  // to there from where it was drawn
};

std::optional<Sent_s> sentFrom(const Words_t& words) {
    if (words.size() < axis + 9 || words[axis] == bentSign) return std::nullopt;
    const auto number = [&words](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
    const auto vectorAt = [&number](size_t i) { return Vector_c(number(i), number(i + 1), number(i + 2)); };
    return Sent_s{{vectorAt(Ends), vectorAt(Ends + 3)},
                  {vectorAt(axis), vectorAt(axis + 3)},
                  vectorAt(axis + 6),
                  {number(setbacks), number(setbacks + 1)}};
}

std::optional<Sent_s> sentFrom(const Words_t& words, int part) {
    const db_part_s& record = *Db().Get<db_part_s>(part);
    std::optional<Sent_s> known = sentFrom(words);
    if (!known || !record.contour.empty() || record.radius != 0) return std::nullopt;
    Sent_s& sent = *known;
    for (const size_t end : {0, 1}) {
        const auto* const point = Db().Get<db_point_s>(end ? record.end : record.start);
        constexpr double rounding = 0.7;
        if (point && geometry::Distance(point->p, sent.points[end]) < 2 * rounding) sent.points[end] = point->p;
    }
    return known;
}

// A file tells where the middle of a section runs. The part gets the place that the earlier one has to its line, and ends where that ended.
// `all`: the lines of the file
void placeAs(int id, int earlier, const Sent_s& sent, const std::vector<Line_t>& all) {
    const std::unique_ptr<coPart_c> part = openPart(id);
    const Ends_s now = endsOf(id);
    constexpr double turned = 0.9999;
    if (!part || geometry::Dot(now.height, sent.height) < turned) return;
    const Vector_c x = geometry::Normalised(sent.ends[1] - sent.ends[0]);
    std::array<Vector_c, 2> points = sent.points, by;
    for (const size_t end : {0, 1}) {
        by[end] = now.at[end] - sent.ends[end];
        // It ends at the axis of another one still, which only cuts it elsewhere now.
        const Vector_c drawn = sent.ends[end] + x * (end ? sent.setbacks[end] : -sent.setbacks[end]);
        const auto passesThere = [&drawn](const Line_t& line) { return geo_point_near_segment(line[0], line[1], drawn, sameLine); };
        if (sent.setbacks[end] != 0 && std::ranges::any_of(all, passesThere)) by[end] = by[end] - x * geometry::Dot(by[end], x);
        if (geometry::Length(by[end]) > 0.1) points[end] += by[end];
    }
    const auto place = [&] {
        part->SetPoints(points[0], points[1]);
        part->Modify();
    };
    const db_part_s& own = *Db().Get<db_part_s>(earlier);
    for (const size_t end : {0, 1}) {
        const double his = geometry::Dot(by[end], x), offset = (end ? own.place.d2 : own.place.d1)[0];
        const double since = offset - geometry::Dot(sent.ends[end] - sent.points[end], x) - (end ? sent.setbacks[1] : -sent.setbacks[0]);
        if (std::abs(his) < 1 || std::abs(since) < 1) continue;
        if (std::abs(his - since) > 1) return;  // the user has made it longer, too, by an offset: he has to choose
        points[end] -= x * his;
    }
    part->Record().place = own.place;
    part->Record().up = own.up;
    place();
    const auto across = [&x](const Vector_c& way) { return way - x * geometry::Dot(way, x); };
    if (std::ranges::all_of(by, [&](const Vector_c& way) { return geometry::Length(across(way)) < sameLine; })) return;  // keeps its level
    const Ends_s placed = endsOf(id);
    for (const size_t end : {0, 1}) points[end] += across(now.at[end] - placed.at[end]);
    place();
}

bool isInMiddle(const db_part_s& part) { return part.place.plane == 0 && part.place.depth == 0; }  // of its line

std::optional<solids::Arc_s> middleArcOf(int part) {
    solids::Arc_s arc;
    if (!model::objects::ArcOf(*Db().Get<db_part_s>(part))) return std::nullopt;
    const Line_t line = model::objects::MiddleLineOf(part);
    return line.size() > 2 && solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), arc) ? std::optional(arc) : std::nullopt;
}

using Piece_t = std::array<Vector_c, 2>;  // a straight one of a bent part
constexpr double samePiece = 2;
bool liesOn(const Piece_t& piece, const Line_t& line) {
    return std::ranges::all_of(line, [&](const Vector_c& p) { return geo_point_near_segment(piece[0], piece[1], p, samePiece); });
}

// Each piece of a bent part is one of these lines, or several where others meet it, when all have moved `by`; empty: some are not there.
Ids_t findPieces(const std::vector<Ends_s>& pieces, const std::map<int, Line_t>& lines, const Vector_c& by) {
    const auto isOne = [&by](const Ends_s& piece, const Line_t& line) {
        const auto ends = [&](size_t end, const Vector_c& p) {
            return geometry::Distance(piece.at[end] + by, p) < samePiece || geometry::Distance(piece.uncut[end] + by, p) < samePiece;
        };
        return (ends(0, line[0]) && ends(1, line[1])) || (ends(0, line[1]) && ends(1, line[0]));
    };
    Ids_t found;
    for (const Ends_s& piece : pieces) {
        const auto one = std::ranges::find_if(lines, [&](const auto& line) { return isOne(piece, line.second); });
        if (one != lines.end()) {
            found.push_back(one->first);
            continue;
        }
        const Piece_t at{piece.at[0] + by, piece.at[1] + by};
        double missing = geometry::Distance(at[0], at[1]);
        for (const auto& [id, line] : lines)
            if (liesOn(at, line)) {
                found.push_back(id);
                missing -= geometry::Distance(line[0], line[1]);
            }
        if (std::abs(missing) > samePiece) return {};
    }
    return found;
}

std::optional<qzSentBent_s> sentBentFrom(const Words_t& words) {
    if (words.size() <= axis || words[axis] != bentSign) return std::nullopt;
    std::vector<Vector_c> points;
    const auto number = [&words](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
    const auto isNumber = [&words](size_t at) {
        return at < words.size() && words[at].find_first_not_of("-.0123456789") == std::string::npos;
    };
    for (size_t i = axis + 1; isNumber(i + 2); i += 3) points.emplace_back(number(i), number(i + 1), number(i + 2));
    if (points.size() < 3) return std::nullopt;
    qzSentBent_s sent{points[0], {}};
    for (size_t i = 1; i + 1 < points.size(); i += 2) sent.pieces.push_back({points[i], points[i + 1]});
    return sent;
}

std::vector<Ends_s> straightPiecesOf(const db_part_s& part) {
    std::vector<Ends_s> pieces;
    for (const db_part_s& piece : qzStraightPieces(part))
        if (Ends_s ends = endsOf(piece); !ends.at.empty()) pieces.push_back(std::move(ends));
    return pieces;
}

std::vector<Ends_s> endsOf(const std::vector<Piece_t>& pieces) {
    std::vector<Ends_s> ends;
    for (const auto& [start, end] : pieces) ends.push_back({{start, end}, {}, {start, end}, {}});
    return ends;
}

Vector_c startOf(int part) {
    const db_part_s& record = *Db().Get<db_part_s>(part);
    const auto* const point = Db().Get<db_point_s>(record.start);
    return record.contour.size() > 1 ? record.contour.front().p : point ? point->p : Vector_c();
}

Vector_c sinceSent(int part, const qzSentBent_s& sent) {
    const Vector_c since = startOf(part) - sent.start;
    constexpr double rounding = 0.05;
    return geometry::Length(since) < rounding ? Vector_c() : since;
}

bool isBentAs(int part, const std::vector<Piece_t>& pieces) {
    const std::vector<Ends_s> own = straightPiecesOf(*Db().Get<db_part_s>(part));
    if (own.empty() || pieces.empty()) return false;
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < samePiece; };
    const auto isOne = [&](const Ends_s& ends, const Piece_t& piece) {
        return std::ranges::equal(ends.at, piece, isNear) || std::ranges::equal(ends.uncut, piece, isNear);
    };
    if (std::ranges::equal(own, pieces, isOne)) return true;
    const Line_t line = model::objects::MiddleLineOf(part);  // an arc, in other pieces
    const auto isOnLine = [&line](const Vector_c& p) {
        for (size_t i = 1; i < line.size(); ++i)
            if (geo_point_near_segment(line[i - 1], line[i], p, samePiece)) return true;
        return false;
    };
    return isNear(line.front(), pieces.front()[0]) && isNear(line.back(), pieces.back()[1]) &&
           std::ranges::all_of(pieces, [&](const Piece_t& piece) { return isOnLine(piece[0]); });
}

// Exports part members where others meet them: then several of the new lines lie on the whole one.
bool isPiece(const Line_t& own, const Line_t& whole, const std::vector<Line_t>& all) {
    constexpr double same = 1;
    const auto liesOnIt = [&whole](const Line_t& line) {
        return line.size() == 2 && geo_point_near_segment(whole[0], whole[1], line[0], same) &&
               geo_point_near_segment(whole[0], whole[1], line[1], same);
    };
    return whole.size() == 2 && liesOnIt(own) && geometry::Distance(own[0], own[1]) < geometry::Distance(whole[0], whole[1]) - same &&
           std::ranges::count_if(all, liesOnIt) > 1;
}

// With their cuts and fittings. Which have gone
Ids_t moveEnds(const std::vector<qzMovedPart_s>& moving) {
    std::map<Cell_t, std::pair<Vector_c, Ids_t>> whole;  // together they stay connected
    Ids_t moved;
    for (const auto& [part, by] : moving) {
        if (geometry::Distance(by[0], by[1]) < 1) {
            auto& [way, parts] = whole[rounded({by[0]}, 1).front()];
            way = by[0];
            parts.push_back(part);
            continue;
        }
        if (Db().Get<db_part_s>(part)->contour.size() > 1) continue;  // its corners aren't told
        bool hasMoved = true;
        for (const int end : {0, 1})
            hasMoved &= by[size_t(end)] == Vector_c() || models().MoveSubObject(part, end + 1, SEL_PART, by[size_t(end)]);
        if (hasMoved) moved.push_back(part);
    }
    for (const auto& [cell, group] : whole)
        if (models().MoveObjects(group.second, group.first)) moved.insert(moved.end(), group.second.begin(), group.second.end());
    return moved;
}

constexpr char sentName[] = "sent_parts.txt";  // in the model's folder, as an export changes no model
constexpr char bodySign = '~';                 // before the body of a plate, which may have another profile in files
constexpr char exportSign = '#';               // before the number of the export, behind the words
constexpr char senderSign = '@';               // before who has sent a file that has told the part, last of all
constexpr char copiesName[] = "copies";        // stands before the numbers of those that were copies of the model

std::vector<analysis::SentMember_s> membersOfAnalysisModels() {
    std::vector<analysis::SentMember_s> members;
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    for (const int id : models->GetIds()) std::ranges::copy(models->Get(id)->GetSentMembers(), std::back_inserter(members));
    return members;
}

std::map<std::string, std::vector<std::string>> readSent() {  // words by GUID, those of earlier exports first
    std::map<std::string, std::vector<std::string>> sent;
    std::istringstream lines(tools::LoadFile(sentName).value_or(""));
    for (std::string line; std::getline(lines, line);)
        if (const size_t blank = line.find(' '); blank != line.npos) sent[line.substr(0, blank)].push_back(line.substr(blank + 1));
    return sent;
}

int numberOfExport(const std::string& words) {
    const size_t sign = words.rfind(exportSign);
    return sign == words.npos ? 0 : std::atoi(words.c_str() + sign + 1);
}

struct Exports_s {
    int first = 0, last = 0;  // that have told so; earlier versions wrote the last alone
};

Exports_s takeExports(Words_t& words) {  // which stand last
    Exports_s exports;
    while (!words.empty() && words.back().front() == exportSign) {
        exports.first = numberOfExport(words.back());
        exports.last = std::max(exports.last, exports.first);
        words.pop_back();
    }
    return exports;
}

// Mails cross: the other firm may have any of the last ones.
void addState(std::vector<std::string>& states, std::string words, int number) {
    constexpr size_t most = 5;
    std::string first = exportSign + std::to_string(number) + ' ';
    if (!states.empty()) {
        const std::string& last = states.back();
        const size_t sign = std::min(last.find(exportSign), last.size());
        if (last.substr(0, sign) == words) {  // it is the same still
            if (sign < last.size()) first = last.substr(sign, last.find(' ', sign) - sign) + ' ';
            states.pop_back();
        }
    }
    states.push_back(words + first + exportSign + std::to_string(number));
    if (states.size() > most) states.erase(states.begin());
}

}  // namespace

struct qzNextFile_c::Bent_s {
    int part;
    std::vector<Ends_s> pieces;     // as the file may have it
    std::optional<Vector_c> since;  // how far the part has moved since a file got these; none: they are its own
    bool mayMove = true;            // false: with another profile their middles would move with the edge by which it is placed
};

struct qzNextFile_c::Shape_s {
    static constexpr size_t hashLength = 16;
    std::string untold, profile, material;    // empty ones among these
    std::vector<Vector_c> body;               // its corners, without cuts; of round ones the ends of their axis
    std::vector<std::vector<Vector_c>> cuts;  // holes, notches and fitted ends that no connection has made
    std::vector<Vector_c> ends;               // as it is cut by anything

    bool EndsAs(const Shape_s& other) const { return !ends.empty() && areAtSamePlaces(ends, other.ends); }
    std::string Content(bool withProfile = true) const {  // the same for equal parts
        uint64_t hash = hashOf((withProfile ? profile : "") + '|' + material);
        std::multiset<std::vector<Cell_t>> all;
        for (const auto& cut : cuts) all.insert(rounded(cut, 1));
        for (const auto& cells : {std::multiset{rounded(body, 1)}, all})
            for (const auto& points : cells)
                for (const auto& [x, y, z] : points)
                    hash = hashOf(tools::FormatText("|%lld %lld %lld", (long long)x, (long long)y, (long long)z), hash);
        return tools::FormatText("%016llx", (unsigned long long)hash) + untold;
    }
};

qzNextFile_c::Shape_s qzNextFile_c::shapeOf(int part, const std::string& untold) {
    const auto* record = Db().Get<db_part_s>(part);
    if (!tells(untold, noProfile)) return {untold, record->profile, "", models().GetReferenceLine(part), {}, {}};
    const bool isRound = record->contour.empty() && record->radius == 0 && model::isRoundProfile(record->profile);
    Shape_s shape{untold,
                  record->profile,
                  tells(untold, noGrade) ? record->material : "",
                  isRound ? models().GetAxisPoints(part) : cornersOf(part),
                  {},
                  {}};
    geometry::Extrema_c box;
    for (const Vector_c& p : shape.body) box.Add(p);
    for (const int id : ownCuts(part)) {
        const auto* const cut = Db().Get<db_cut_s>(id);
        if (!cut) {
            shape.cuts.push_back(cornersOf(id));
            continue;
        }
        const auto& [origin, x, other] = cut->p;
        const Vector_c normal = geometry::Normalised(geometry::Cross(x - origin, other - origin)), middle = (box.min + box.max) / 2;
        shape.cuts.push_back({middle + normal * geometry::Dot(origin - middle, normal)});
    }
    shape.ends = endsOf(part).at;
    return shape;
}

std::string qzNextFile_c::bodyOf(Shape_s shape, bool withProfile) {
    shape.cuts.clear();  // files tell the holes of its bolts as cuts
    return shape.Content(withProfile);
}

void qzNextFile_c::RememberSent(const Ids_t& parts) { remember(parts, SentAs_e::File); }
void qzNextFile_c::RememberCopied() { remember(partsInModel(), SentAs_e::Copy); }

void qzNextFile_c::remember(const Ids_t& parts, SentAs_e as) {
    std::map<std::string, std::vector<std::string>> sent = readSent();
    const auto textOf = [](const Vector_c& v) { return tools::FormatText("%.4f %.4f %.4f ", v.x, v.y, v.z); };
    int number = 1;  // of this export
    for (const auto& [guid, states] : sent) number = std::max(number, numberOfExport(states.back()) + 1);
    for (const int id : parts) {
        const model::store::Object_s* const row = Db().Find(id);
        if (!row || !Db().Get<db_part_s>(id)) continue;
        std::vector<std::string>& states = sent[models().GetGuidText(id)];
        if (row->father) {  // its connection shapes it
            addState(states, bodyOf(shapeOf(id, "")) + ' ', number);
            continue;
        }
        std::string words;
        for (const std::string& word : wordsWithAxisOf(id)) words += word + ' ';
        if (const std::vector<Ends_s> pieces = straightPiecesOf(*Db().Get<db_part_s>(id)); !pieces.empty()) {
            words += bentSign + (' ' + textOf(startOf(id)));
            for (const Ends_s& piece : pieces) words += textOf(piece.at[0]) + textOf(piece.at[1]);
        }
        const db_part_s& part = *Db().Get<db_part_s>(id);
        if (model::objects::isPlate(part)) words += bodySign + bodyOf(shapeOf(id, ""), false) + ' ';
        addState(states, words + qzCalledWord({part.name, part.group}) + ' ', number);
    }
    if (as == SentAs_e::Copy) sent[copiesName].push_back(exportSign + std::to_string(number));
    std::string text;
    for (const auto& [guid, states] : sent)
        for (const std::string& words : states) text += guid + ' ' + words + '\n';
    if (!text.empty()) tools::SaveFile(sentName, text);
}

void qzNextFile_c::SetSender(const std::string& who) {
    const bool isTold = std::ranges::any_of(who, [](char c) { return c != '\n' && c != ' '; });
    sender = isTold ? senderSign + word(who) : "";
}

qzNextFile_c::qzNextFile_c(bool tellsProfiles) : tellsProfiles(tellsProfiles), before(partsInModel()) {}

std::string qzNextFile_c::UntoldOf(int part) const {
    if (!tellsProfiles) return {noProfile, noGrade};
    return qzIsWithoutGrade(part) ? std::string(1, noGrade) : "";
}

void qzNextFile_c::ReadMark(int part) {
    std::string text;
    if (!models().GetAttribute(part, markName, text)) return;
    Mark_s mark;
    std::istringstream words(text);
    // A copy of a part has the mark of that one, and came with no file.
    if (!(words >> mark.guid >> mark.file >> mark.content) || mark.guid != models().GetGuidText(part)) return;
    mark.words.assign(std::istream_iterator<std::string>(words), {});
    for (; !mark.words.empty() && mark.words.back().front() == senderSign; mark.words.pop_back()) {
        toldBy[part].insert(mark.words.back());
        if (mark.words.back() == sender) filesOfSender.insert(mark.file);
    }
    qzTakeCalledWord(mark.words, called[part]);
    if (const int number = takeExports(mark.words).last) answered[part] = number;
    partsByContent.emplace(mark.content, part);
    marks.emplace(part, std::move(mark));
}

void qzNextFile_c::ReadSent(int part, const std::vector<std::string>& states) {
    const auto his = answered.find(part);
    for (const std::string& state : states | std::views::reverse) {
        Words_t words = wordsIn(state);
        const bool isLast = &state == &states.back();
        const auto [first, last] = takeExports(words);
        if (isLast && last && words.size() > 1) exports[part] = last;
        lastExport = std::max(lastExport, last);
        if (first == last && states.size() == 1) newest.insert(part);
        if (!isLast && his != answered.end() && last <= his->second) break;  // he has had a later one since
        qzTakeCalledWord(words, called[part]);
        if (words.size() == 1) platesByBody.emplace(words[0], part);
        if (words.size() <= End) continue;
        if (isLast)
            sent.emplace(part, std::move(words));
        else
            sentBefore[part].push_back(std::move(words));
    }
}

void qzNextFile_c::ReadMarks() {
    std::map<std::string, std::vector<std::string>> allSent = readSent();
    for (const std::string& copy : allSent[copiesName]) copies.insert(numberOfExport(copy));
    allSent.erase(copiesName);
    for (const int id : before) {
        ReadMark(id);
        const auto states = allSent.empty() ? allSent.end() : allSent.find(models().GetGuidText(id));
        if (states == allSent.end()) continue;
        ReadSent(id, states->second);
        allSent.erase(states);
    }
    for (const auto& [part, guid, member, line, pieces] : hasPlates ? std::vector<analysis::SentMember_s>() : membersOfAnalysisModels())
        if (const auto gone = allSent.find(guid); !part && gone != allSent.end())
            deletedLines.push_back({wordsIn(gone->second.back()), pieces.empty() ? std::vector{member} : pieces});
        else if (part && !pieces.empty())
            bentMembers.emplace(part, qzSentBent_s{line[0], pieces});
    std::vector<std::string> gone;
    for (const auto& [guid, states] : allSent) std::ranges::copy(states, std::back_inserter(gone));
    for (const std::string& text : gone) {
        Words_t words = wordsIn(text);
        takeExports(words);
        if (words.size() > End) sentAndDeleted.emplace(endsIn(words), words);
        if (words.size() == 1) deletedPlates.insert(words[0]);
        for (const std::string& word : words)
            if (word.front() == bodySign) deletedPlates.insert(word);
        if (const std::optional<qzSentBent_s> bent = sentBentFrom(words)) deletedLines.push_back({words, bent->pieces});
        const std::optional<Sent_s> straight = sentFrom(words);
        if (straight) deletedLines.push_back({words, {{straight->ends[0], straight->ends[1]}}});
        if (straight && !hasPlates) deletedLines.push_back({words, {straight->points}});
    }
    std::string text;
    models().GetAttribute(project, markName, text);
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string file, content, guid;
        for (words >> file; words >> content >> guid;) lastFiles[file][content] = guid;
    }
}

// Somebody has gone on from a copy of this model, of which nobody has told: his file has most parts by their numbers here.
void qzNextFile_c::KnowCopied() {
    const auto hasNoHistory = [this](int id) {
        return std::ranges::binary_search(before, id) && !Db().Find(id)->father && !marks.contains(id) && !sent.contains(id);
    };
    const auto isGuid = [](const std::string& number) { return number.find('-') != number.npos; };
    std::map<int, int> his;  // parts of the file by what they are here
    std::vector<model::AsInCopy_s> alike;
    size_t onTheirLines = 0;
    for (const int part : parts) {
        const std::string number = qzNumberInFile(part);
        const model::store::Object_s* const row =
            isGuid(number) ? Db().Find(model::store::Guid_s::Parse(number)) : Db().Find(std::atoi(number.c_str()));
        if (!row || !hasNoHistory(row->id) || !his.emplace(row->id, part).second) continue;
        const bool isOnItsLine = areOneButForCuts(endsOf(part).at, endsOf(row->id).uncut);
        onTheirLines += isOnItsLine;
        alike.push_back({row->id, isOnItsLine, Db().Get<db_part_s>(part)->profile == Db().Get<db_part_s>(row->id)->profile});
    }
    if (onTheirLines < 2 || 2 * onTheirLines < his.size()) return;
    const model::CopiedSave_s copied = model::SaveOfCopy(alike);
    std::erase_if(his, [&](const auto& one) {  // both have drawn something since, which has got the same number
        return one.first >= copied.firstFree && !isGuid(qzNumberInFile(one.second));
    });
    const std::unordered_set<std::string> deleted = model::PartsDeletedSince(copied);
    for (const int part : parts)
        if (const std::string number = qzNumberInFile(part); deleted.contains(number)) deletedSinceCopied[number].push_back(part);
    Ids_t all = before;
    std::erase_if(all, std::not_fn(hasNoHistory));
    Ids_t changed = model::ChangedSince(copied, all);
    std::ranges::sort(changed);
    for (const int id : all) {
        const auto part = his.find(id);
        const bool isAsCopied = !std::ranges::binary_search(changed, id);
        if (!isAsCopied && part == his.end()) continue;  // drawn here since
        const db_part_s& record = *Db().Get<db_part_s>(id);
        if (isAsCopied) called[id].push_back({record.name, record.group});
        Words_t words = wordsWithAxisOf(id);
        if (const Words_t other = isAsCopied ? Words_t() : wordsWithAxisOf(part->second); !other.empty()) {
            if (!hasAxesAlone) {
                words = other;  // so ours stays: he may not have touched it
            } else if (words.size() == other.size()) {
                words[Profile] = other[Profile];
                std::copy(other.begin() + axis, other.end(), words.begin() + axis);
            }
        }
        sent.emplace(id, std::move(words));
        exports.emplace(id, 0);
    }
}

void qzNextFile_c::WriteLastFile(const std::string& file, GuidsByContent_t guids) {
    std::set<std::string> standing{file};
    for (const auto& [id, mark] : marks) standing.insert(mark.file);
    lastFiles[file] = std::move(guids);
    std::string text;
    for (const auto& [name, list] : lastFiles) {
        if (!standing.contains(name)) continue;
        text += name;
        for (const auto& [content, guid] : list) text += ' ' + content + ' ' + guid;
        text += '\n';
    }
    models().SetAttribute(project, markName, text);
}

// What the last file had, too, and what is gone since, was deleted here, and stays so. Whatever it meets may cut it elsewhere now.
Ids_t qzNextFile_c::FindDeleted(const std::string& file, const std::unordered_map<int, FromFile_s>& told) const {
    const auto last = lastFiles.find(file);
    if (last == lastFiles.end()) return {};
    std::unordered_set<std::string> standing;
    for (const int id : before) standing.insert(models().GetGuidText(id));
    std::vector<std::pair<std::string, Line_t>> lines;  // of those that are gone, by their profiles
    for (const auto& [content, guid] : last->second)
        if (content.front() == lineSign && !standing.contains(guid)) lines.push_back(lineFrom(content));
    Ids_t deleted;
    for (const int part : parts) {
        const FromFile_s& his = told.at(part);
        const auto one = last->second.find(his.content);
        const auto isThatLine = [now = lineFrom(his.line)](const auto& was) {
            return now.first == was.first && areOneButForCuts(now.second, was.second);
        };
        const bool isGone = one != last->second.end() && !standing.contains(one->second);
        if (isGone || std::ranges::any_of(lines, isThatLine)) deleted.push_back(part);
    }
    return deleted;
}

// New plates that join a deleted member are deleted with it.
Ids_t qzNextFile_c::FindPlatesAt(const std::vector<Vector_c>& ends, const std::vector<std::pair<int, int>>& moved) const {
    const auto isAtEnd = [&ends](int plate) {
        geometry::Extrema_c box;
        for (const Vector_c& p : cornersOf(plate)) box.Add(p);
        return std::ranges::any_of(ends, [&box](const Vector_c& p) { return geo_extrema_contains_point(p, box, samePiece); });
    };
    Ids_t plates;
    for (const int part : ends.empty() ? Ids_t() : parts)
        if (models().IsPlate(part) && !std::ranges::count(std::views::keys(moved), part) && isAtEnd(part)) plates.push_back(part);
    return plates;
}

bool qzNextFile_c::IsEqual(int earlier, const Shape_s& shape) const {
    const auto* record = Db().Get<db_part_s>(earlier);
    if (record->profile != shape.profile || (tells(shape.untold, noGrade) && record->material != shape.material)) return false;
    const Shape_s there = shapeOf(earlier, shape.untold);
    const bool endAlike = shape.EndsAs(there);
    if (!areAtSamePlaces(there.body, shape.body) && !(endAlike && haveSameSection(there.body, shape.body, shape.ends))) return false;
    const auto isTold = [endAlike](const auto& cut) { return endAlike && cut.size() == 1; };  // by the ends
    const auto hasCut = [&](const std::vector<Vector_c>& cut) {
        return isTold(cut) || std::ranges::any_of(there.cuts, [&cut](const auto& own) { return areAtSamePlaces(own, cut); });
    };
    const bool hasCuts = std::ranges::all_of(shape.cuts, hasCut);
    if (marks.contains(earlier))
        return hasCuts && std::ranges::count_if(there.cuts, std::not_fn(isTold)) == std::ranges::count_if(shape.cuts, std::not_fn(isTold));
    return hasCuts || !models().GetBolts(earlier).empty();  // the user's own, back from a file: it has the holes of bolts, but no notches
}

// The user's own part is as its file has it, but for the ends that its connections cut.
std::string qzNextFile_c::ContentBehind(int earlier, const Shape_s& shape) {
    const bool hasOtherCuts = std::ranges::any_of(shape.cuts, [](const auto& cut) { return cut.size() != 1; });
    const Shape_s there = shapeOf(earlier, shape.untold);
    return hasOtherCuts || !shape.EndsAs(there) ? shape.Content() : there.Content();
}

int qzNextFile_c::FindEqual(const Shape_s& shape) const {
    if (shape.body.empty()) return 0;  // none could be made of it
    if (const auto known = partsByContent.find(shape.Content()); known != partsByContent.end()) return known->second;
    if (const auto plate = platesByBody.find(bodyOf(shape)); plate != platesByBody.end()) return plate->second;
    geometry::Extrema_c box, middle;
    for (const Vector_c& p : shape.body) box.Add(p);
    middle.Add((box.min + box.max) / 2);
    middle.Grow(1);
    for (const int id : models().ObjectsInBox(middle))
        if (std::ranges::binary_search(before, id) && IsEqual(id, shape)) return id;
    return 0;
}

Ids_t qzNextFile_c::OnSameLines(const std::unordered_set<int>& staying) const {
    const auto lineOf = [](int part) { return rounded(models().GetReferenceLine(part), 10); };
    std::set<std::vector<Cell_t>> taken;
    for (const int part : parts) taken.insert(lineOf(part));
    taken.erase(std::vector<Cell_t>());
    Ids_t found;
    if (taken.empty()) return found;
    std::ranges::copy_if(before, std::back_inserter(found), [&](int id) { return !staying.contains(id) && taken.contains(lineOf(id)); });
    return found;
}

bool qzNextFile_c::HasItsProfile(int part, int earlier) const {
    const std::string& his = Db().Get<db_part_s>(part)->profile;
    if (!tellsProfiles) return true;
    const auto mark = marks.find(earlier);
    const auto one = sent.find(earlier);
    const bool isMarked = mark != marks.end() && mark->second.words.size() >= End;
    if (!isMarked && one == sent.end()) return his == Db().Get<db_part_s>(earlier)->profile;
    const auto isIts = [text = word(his)](const Words_t& words) { return words[Profile] == text; };  // ours may be another one since
    const auto earlierOnes = sentBefore.find(earlier);
    return (isMarked && isIts(mark->second.words)) || (one != sent.end() && isIts(one->second)) ||
           (earlierOnes != sentBefore.end() && std::ranges::any_of(earlierOnes->second, isIts));
}

// Of several that a part may be, the one with its profile and name is nearest.
double qzNextFile_c::Otherness(int part, int earlier, double distance) const {
    if (distance < sameLine) return 0;
    return (HasItsProfile(part, earlier) ? 0 : mostMoved) + (IsCalledOtherwise(part, earlier) ? mostMoved / 2 : 0);
}

bool qzNextFile_c::IsCalledOtherwise(int part, int earlier) const {
    const auto known = called.find(earlier);
    const std::string& name = Db().Get<db_part_s>(part)->name;
    const auto isIts = [&name](const qzCalled_s& word) { return qzIsCalled(name, word.name); };
    return tellsNames && known != called.end() && std::ranges::none_of(known->second, isIts);
}

// A member that the engineer has moved a little, or lengthened by that, is the same one: nothing else can stand there.
std::vector<std::pair<int, int>> qzNextFile_c::FindMoved(const std::unordered_set<int>& staying) const {
    std::multimap<double, std::pair<int, std::vector<Vector_c>>> lines;  // of the earlier ones, by x
    const auto add = [&](int id, const Words_t& words) {
        const Line_t line = models().GetReferenceLine(id);
        if (staying.contains(id) || line.empty()) return;
        lines.emplace(line[0].x, std::pair(id, line));
        const Line_t known = line.size() == 2 ? endsFrom(words) : Line_t();  // the user may have moved it since
        if (!known.empty()) lines.emplace(known[0].x, std::pair(id, known));
    };
    for (const auto& [id, mark] : marks) add(id, mark.words);
    for (const auto& [id, words] : sent) add(id, words);
    for (const auto& [id, states] : sentBefore)
        for (const Words_t& words : states) add(id, words);
    std::vector<Way_s> ways;
    for (const int part : parts) {
        const std::vector<Vector_c> line = models().GetReferenceLine(part);
        if (line.empty()) continue;
        for (auto it = lines.lower_bound(line[0].x - mostMoved); it != lines.end() && it->first <= line[0].x + mostMoved; ++it) {
            const auto& [earlier, was] = it->second;
            double length = was.size() == line.size() ? 0 : mostMoved;
            for (size_t i = 0; i < line.size() && length < mostMoved; ++i) length = std::max(length, geometry::Distance(line[i], was[i]));
            if (length >= mostMoved && hasOtherHead(line, was)) length = mostMoved - 1;
            if (length > sameLine && !isOfSent && !marks.contains(earlier)) continue;
            if (length < mostMoved) ways.push_back({length + Otherness(part, earlier, length), part, earlier});
        }
    }
    std::vector<std::pair<int, int>> found = nearest(std::move(ways));
    std::erase_if(found, [this](const auto& pair) {  // of another building beside it
        const auto& [part, earlier] = pair;
        return Otherness(part, earlier, mostMoved) > mostMoved && !isInPlaceOf(part, earlier);
    });
    return found;
}

bool qzNextFile_c::IsAsImported(int earlier, int part) const {
    const auto mark = marks.find(earlier);
    if (mark == marks.end()) return false;
    const std::string& content = mark->second.content;
    Shape_s there = shapeOf(earlier, content.substr(std::min(content.size(), Shape_s::hashLength)));
    if (!tells(there.untold, noProfile)) there.profile = Db().Get<db_part_s>(part)->profile;  // that of all lines, whatever became of it
    return there.Content() == content;
}

// Of members that have come or gone with files, and were deleted here since
std::vector<Line_t> qzNextFile_c::DeletedLines() const {
    std::vector<Line_t> lines;
    for (const auto& [words, pieces] : deletedLines)
        if (pieces.size() == 1) lines.push_back({pieces[0][0], pieces[0][1]});
    std::unordered_set<std::string> standing;
    for (const int id : before) standing.insert(models().GetGuidText(id));
    for (const auto& [file, contents] : lastFiles)
        for (const auto& [content, guid] : contents)
            if (content.front() == lineSign && !standing.contains(guid)) lines.push_back(lineFrom(content).second);
    return lines;
}

// Whole files move when the engineer takes another origin. A move keeps the order: the first and the last part of each length stay so.
std::string qzNextFile_c::MoveBack() {
    using Spot_t = std::array<Cell_t, 2>;  // size and place
    struct Line_s {
        int part;
        Cell_t size;
        Vector_c at;
    };
    const auto cellOf = [](const Vector_c& p) { return rounded({p}, 10).front(); };
    const auto lineOf = [this](int part) {  // as such a file has it
        const auto words = hasAxesAlone ? sent.find(part) : sent.end();
        const std::optional<Sent_s> told = words == sent.end() ? std::nullopt : sentFrom(words->second, part);
        return told ? told->ends : models().GetReferenceLine(part);
    };
    const auto linesOf = [&](const auto& some) {
        std::vector<Line_s> lines;
        for (const int part : some) {
            geometry::Extrema_c box;
            for (const Vector_c& p : lineOf(part)) box.Add(p);
            if (!box.IsEmpty()) lines.push_back({part, cellOf(box.max - box.min), box.min});
        }
        std::ranges::sort(lines, {}, [&cellOf](const Line_s& line) { return std::pair(line.size, cellOf(line.at)); });
        return lines;
    };
    std::set<int> known;
    std::ranges::copy(std::views::keys(marks), std::inserter(known, known.end()));
    std::ranges::copy(std::views::keys(sent), std::inserter(known, known.end()));
    const std::vector<Line_s> was = linesOf(known), now = linesOf(parts);
    std::map<Spot_t, int> earlier;
    for (const Line_s& line : was) earlier.emplace(Spot_t{line.size, cellOf(line.at)}, line.part);
    const auto foundAt = [&](const Vector_c& by) {
        Ids_t found;
        for (const Line_s& line : now)
            if (const auto one = earlier.find({line.size, cellOf(line.at - by)}); one != earlier.end()) found.push_back(one->second);
        return found;
    };

    std::map<Cell_t, std::pair<int, Vector_c>> ways;  // how many speak for each
    for (auto it = now.begin(); it != now.end();) {
        const auto next = std::ranges::upper_bound(it, now.end(), it->size, {}, &Line_s::size);
        if (const auto same = std::ranges::equal_range(was, it->size, {}, &Line_s::size); !same.empty())
            for (const Vector_c& by : {it->at - same.front().at, std::prev(next)->at - same.back().at}) {
                auto& [count, way] = ways[rounded({by}, 1).front()];
                ++count;
                way = by;
            }
        it = next;
    }
    if (ways.empty()) return {};
    const Vector_c by = std::ranges::max_element(ways, {}, [](const auto& way) { return way.second.first; })->second.second;
    const Ids_t found = foundAt(by);
    const bool isWhole = FindOrigin(found).isWhole || IsMostOfExport(found);
    if (geometry::Length(by) < mostMoved || found.size() < fewestAlike || !isWhole) return {};
    const std::vector<Line_t> gone = DeletedLines();
    const auto stoodHere = [&](const Line_s& line) {  // equal ones in a row, of which some were deleted, may look moved by one
        const Line_t ends = endsOf(line.part).uncut;
        const auto isOne = [&ends](const Line_t& was) { return areOneButForCuts(ends, was); };
        return !earlier.contains({line.size, cellOf(line.at)}) && std::ranges::any_of(gone, isOne);
    };
    if (found.size() <= foundAt({}).size() + size_t(std::ranges::count_if(now, stoodHere))) return {};

    std::string way;
    for (const double mm : {by.x, by.y, by.z}) way += (way.empty() ? "" : ", ") + conversion::Format("%.0f", mm);
    const auto told = [&way](const char* name) {
        std::string text = msgGetText("info", name);
        size_t position = 0;
        msgPutArgument(text, position, way);
        return text;
    };
    const bool isWanted =
        kit_dad_displayquestiondialog(diaGetLabelText("albl_Import"), "main_frame", "win_question", told("import_has_moved").c_str(),
                                      diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr) == 1;
    return isWanted && models().MoveObjects(parts, by * -1) ? told("parts_imported_back") + ' ' : "";
}

bool qzNextFile_c::IsMostOfExport(const Ids_t& found) const {
    std::map<int, size_t> sizes, shares;
    for (const auto& [id, number] : exports) ++sizes[number];
    for (const int id : found)
        if (const auto one = exports.find(id); one != exports.end()) ++shares[one->second];
    return std::ranges::any_of(shares, [&sizes](const auto& share) { return 2 * share.second >= sizes[share.first]; });
}

// Others may have sent more of the same frame.
bool qzNextFile_c::IsOfSender(int part, const Mark_s& mark) const {
    const auto known = toldBy.find(part);
    return !filesOfSender.contains(mark.file) || known == toldBy.end() || known->second.contains(sender);
}

qzNextFile_c::Origin_s qzNextFile_c::FindOrigin(const Ids_t& found) const {
    std::map<std::string, size_t> sizes, shares;
    for (const auto& [id, mark] : marks)
        if ((hasPlates || !models().IsPlate(id)) && IsOfSender(id, mark)) ++sizes[mark.file];
    for (const int id : found)
        if (const auto mark = marks.find(id); mark != marks.end()) ++shares[mark->second.file];
    const auto most = std::ranges::max_element(shares, {}, [](const auto& share) { return share.second; });
    if (most == shares.end()) return {};
    return {most->first, 2 * most->second >= sizes[most->first]};
}

std::vector<qzKnownLine_s> qzNextFile_c::KnownLines() {
    qzNextFile_c all;
    all.ReadMarks();
    std::vector<qzKnownLine_s> lines;
    const auto add = [&lines](int part, const Words_t& words) {
        if (words.size() < End || (part && !Db().Get<db_part_s>(part)->contour.empty())) return;
        std::array<Vector_c, 2> ends;
        for (const size_t end : {0, 1}) {
            const auto mm = [&](size_t axis) { return std::strtod(words[Ends + 3 * end + axis].c_str(), nullptr); };
            ends[end] = {mm(0), mm(1), mm(2)};
        }
        lines.push_back({part, ends, ends});
    };
    for (const auto& [part, words] : all.sent) add(part, words);
    for (const auto& [part, mark] : all.marks) add(part, mark.words);
    for (const auto& [ends, words] : all.sentAndDeleted)
        if (sentFrom(words)) add(0, words);
    std::ranges::sort(lines, {}, &qzKnownLine_s::part);
    return lines;
}

// Files have other names for sections of simple shapes.
void qzNextFile_c::NameProfilesAsHere() const {
    using Key_t = std::array<int64_t, 5>;
    const auto keyOf = [](const std::string& profile) -> std::optional<Key_t> {
        constexpr int flat = 5, rod = 6, tube = 7, box = 8;
        const gdGeometryResult_s found = gdGeometryDataProvider_c(0, 0).GetData(profile);
        const int type = found.geometry.type;
        const posGeometryData_c& data = found.geometry.data;
        if (found.error || data.words[3] || (type != flat && type != rod && type != tube && type != box)) return std::nullopt;
        Key_t key{type};
        for (size_t i = 0; i < 4; ++i) key[i + 1] = std::llround(data.values[i][0] * 10);
        return key;
    };
    std::set<std::string> names;
    std::map<Key_t, std::string> known;
    for (const int id : before) names.insert(Db().Get<db_part_s>(id)->profile);
    for (const std::string& name : names)
        if (const auto key = keyOf(name)) known.emplace(*key, name);
    for (const int id : parts) {
        db_part_s part = *Db().Get<db_part_s>(id);
        const auto key = names.contains(part.profile) ? std::nullopt : keyOf(part.profile);
        const auto here = key ? known.find(*key) : known.end();
        if (here == known.end()) continue;
        part.profile = here->second;
        Db().Update(part);
    }
}

void qzNextFile_c::FindNewParts() {
    parts = partsInModel();
    std::erase_if(parts, [this](int id) { return std::ranges::binary_search(before, id); });
    hasParts = !parts.empty();
    if (tellsProfiles) NameProfilesAsHere();
}

std::vector<Vector_c> qzNextFile_c::EndsInFile(int part) const {
    const auto axis = axesOfFile.find(part);
    return axis == axesOfFile.end() ? endsOf(part).at : axis->second;
}

void qzNextFile_c::PlaceAsSent() {
    if (!hasAxesAlone) return;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const int part : parts) axesOfFile.emplace(part, endsOf(part).at);
    std::multimap<double, std::pair<int, Sent_s>> earlier;  // by x
    const auto add = [&earlier](int id, const Words_t& words) {
        if (const std::optional<Sent_s> one = sentFrom(words, id)) earlier.emplace(one->ends[0].x, std::pair(id, *one));
    };
    for (const auto& [id, words] : sent) add(id, words);
    for (const auto& [id, states] : sentBefore)
        for (const Words_t& words : states) add(id, words);
    if (earlier.empty()) return;
    std::vector<Way_s> ways;
    std::map<std::pair<int, int>, std::pair<double, Sent_s>> sentLines;  // the nearest of its states
    std::vector<Line_t> all;
    for (const int part : parts) {
        const Line_t line = endsOf(part).at;
        if (line.empty()) continue;
        all.push_back(line);
        for (auto it = earlier.lower_bound(line[0].x - mostMoved); it != earlier.end() && it->first <= line[0].x + mostMoved; ++it) {
            const auto& [id, was] = it->second;
            double length = std::max(geometry::Distance(line[0], was.ends[0]), geometry::Distance(line[1], was.ends[1]));
            if (length >= mostMoved && hasOtherHead(line, was.ends)) length = mostMoved - 1;
            if (length >= mostMoved) continue;
            ways.push_back({length + Otherness(part, id, length), part, id});
            auto& known = sentLines.try_emplace({part, id}, length, was).first->second;
            if (length < known.first) known = {length, was};
        }
    }
    for (const auto& [part, id] : nearest(std::move(ways))) placeAs(part, id, sentLines.at({part, id}).second, all);
}

// Another format than last time may have the same steel by another line: its axis, say, from end to end.
void qzNextFile_c::PlaceAsToldBefore() const {
    const geometry::SystemScope global{geoTransformation_t()};
    std::multimap<double, std::pair<int, Sent_s>> earlier;  // by x
    const auto add = [&earlier](int id, const Words_t& words) {
        if (const std::optional<Sent_s> one = sentFrom(words, id)) earlier.emplace(one->ends[0].x, std::pair(id, *one));
    };
    for (const auto& [id, mark] : marks) add(id, mark.words);
    for (const auto& [id, words] : hasAxesAlone ? decltype(sent)() : sent) add(id, words);
    const auto areNear = [](const auto& some, const auto& others) {
        return geometry::Distance(some[0], others[0]) < samePiece && geometry::Distance(some[1], others[1]) < samePiece;
    };
    for (const int part : earlier.empty() ? Ids_t() : parts) {
        const Line_t steel = endsOf(part).at, drawn = models().GetReferenceLine(part);
        if (steel.empty()) continue;
        const auto last = earlier.upper_bound(steel[0].x + samePiece);
        const auto same = std::find_if(earlier.lower_bound(steel[0].x - samePiece), last, [&](const auto& one) {
            return areNear(steel, one.second.second.ends) && HasItsProfile(part, one.second.first);
        });
        if (same == last || areNear(drawn, same->second.second.points)) continue;
        placeAs(part, same->second.first, same->second.second, {});
    }
}

// A curved beam may come back as a polybeam through a point of its arc.
void qzNextFile_c::JoinArcs() {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isPolybeam = [](int id) { return !Db().Get<db_part_s>(id)->contour.empty(); };
    std::map<int, solids::Arc_s> arcs;
    for (const int id : before)
        if (const auto arc = middleArcOf(id)) arcs.emplace(id, *arc);
    std::vector<Way_s> ways;
    for (const int part : arcs.empty() ? Ids_t() : parts) {
        const auto now = middleArcOf(part);
        for (const auto& [id, was] : arcs) {
            if (!now || isPolybeam(id) == isPolybeam(part)) continue;
            const bool isSame = std::abs(now->radius - was.radius) < 1 && std::abs(now->half - was.half) < 1 &&
                                geometry::Distance(now->out, was.out) * was.radius < 1;
            if (const double length = geometry::Distance(now->middle, was.middle); isSame && length < mostMoved)
                ways.push_back({length, part, id});
        }
    }
    for (const auto& [part, id] : nearest(std::move(ways))) {
        Bent_s bent{id, {}, std::nullopt};
        solids::Arc_s was = arcs.at(id);
        const auto words = sent.find(id);
        const std::optional<qzSentBent_s> told = words == sent.end() ? std::nullopt : sentBentFrom(words->second);
        if (told && isInMiddle(*Db().Get<db_part_s>(part))) {  // where that ran when it was sent
            const std::vector<Piece_t>& pieces = told->pieces;
            if (solids::ArcThrough(pieces.front()[0], pieces[pieces.size() / 2][0], pieces.back()[1], was))
                bent.since = sinceSent(id, *told);
        }
        MakeWhole(bent, {part}, middleArcOf(part)->middle - was.middle);
    }
}

// Files that know no bent parts have them in straight pieces. When all of these are there, they are that part again, also if it has moved.
void qzNextFile_c::JoinPieces() {
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<Bent_s> bent = FindBent();
    if (bent.empty()) return;
    std::map<int, Line_t> lines;
    for (const int id : parts)
        if (Line_t line = endsOf(id).at; !line.empty()) lines.emplace(id, std::move(line));
    std::set<int> joined;
    const auto join = [&](const Bent_s& one, const Vector_c& by) {
        const Ids_t found = joined.contains(one.part) ? Ids_t() : findPieces(one.pieces, lines, by);
        if (found.empty() || !MakeWhole(one, found, by)) return joined.contains(one.part);
        for (const int piece : found) lines.erase(piece);
        return joined.insert(one.part).second;
    };
    for (const Bent_s& one : bent) join(one, {});
    for (const Bent_s& one : bent) {
        if (joined.contains(one.part) || !one.mayMove) continue;
        const std::vector<Ends_s>& pieces = one.pieces;
        std::vector<Vector_c> ways{{}};
        std::set<std::string> profiles;
        for (const auto& [part, line] : lines)
            for (const Vector_c& p : line)
                if (const Vector_c by = p - pieces[0].uncut[1]; geometry::Length(by) < mostMoved) {  // at the first bend
                    ways.push_back(by);
                    profiles.insert(Db().Get<db_part_s>(part)->profile);
                }
        std::ranges::sort(ways, {}, [](const Vector_c& by) { return geometry::Length(by); });
        const auto fits = [&](const Bent_s& some) { return std::ranges::any_of(ways, [&](const Vector_c& by) { return join(some, by); }); };
        db_part_s other = *Db().Get<db_part_s>(one.part);
        const auto fitsWith = [&](const std::string& profile) {  // with its legs, the middles of which lie elsewhere then
            if (hasAxesAlone || profile == std::exchange(other.profile, profile)) return false;
            return fits({one.part, straightPiecesOf(other), Vector_c()});
        };
        if (!fits(one) && std::ranges::none_of(profiles, fitsWith) &&
            std::ranges::any_of(pieces, [&](const Ends_s& piece) { return !findPieces({piece}, lines, {}).empty(); }))
            inOtherPieces.push_back(one.part);
    }
    std::erase_if(inOtherPieces, [&joined](int id) { return joined.contains(id); });
    sortOnce(inOtherPieces);
}

// As the file may have them. Analysis models, and files that have axes alone, have other lines than the middles of their sections.
std::vector<qzNextFile_c::Bent_s> qzNextFile_c::FindBent() const {
    std::vector<Bent_s> bent;
    for (const int id : before) {
        std::vector<Ends_s> pieces = straightPiecesOf(*Db().Get<db_part_s>(id));
        if (pieces.empty()) continue;
        const auto add = [&](const qzSentBent_s& one, bool mayMove) {
            bent.push_back({id, endsOf(one.pieces), sinceSent(id, one), mayMove});
            return mayMove;
        };
        bool isTold = false;
        if (const auto member = bentMembers.find(id); member != bentMembers.end()) isTold = add(member->second, true);
        if (const auto words = sent.find(id); words != sent.end())
            if (const std::optional<qzSentBent_s> one = sentBentFrom(words->second)) isTold |= add(*one, hasAxesAlone);
        if (const auto states = sentBefore.find(id); states != sentBefore.end())
            for (const Words_t& words : states->second)
                if (const std::optional<qzSentBent_s> one = sentBentFrom(words)) add(*one, false);
        if (!isTold) bent.push_back({id, std::move(pieces), std::nullopt});
    }
    return bent;
}

bool qzNextFile_c::MakeWhole(const Bent_s& bent, const Ids_t& pieces, const Vector_c& by) {
    const int earlier = bent.part;
    const db_part_s& first = *Db().Get<db_part_s>(pieces[0]);
    db_part_s whole = *Db().Get<db_part_s>(earlier);
    const std::vector<db_part_s> own = qzStraightPieces(whole);
    const auto profileOf = [](int piece) -> const std::string& { return Db().Get<db_part_s>(piece)->profile; };
    if (tellsProfiles && !std::ranges::equal(pieces, own, {}, profileOf, &db_part_s::profile)) {
        if (std::ranges::any_of(pieces, [&](int piece) { return profileOf(piece) != first.profile; })) return false;
        whole.profile = first.profile;
    }
    if (tells(UntoldOf(pieces[0]), noGrade)) whole.material = first.material;
    whole.name = first.name;
    whole.group = first.group;
    Vector_c moved = by;
    if (bent.since)
        moved -= *bent.since;
    else if (!hasAxesAlone && !isInMiddle(first))  // the middle of its section lies elsewhere when a higher one has its top at the line
        moved -= endsOf(qzStraightPieces(whole).front()).uncut[0] - endsOf(own.front()).uncut[0];
    for (db_corner_s& corner : whole.contour) corner.p += moved;
    const Line_t line = models().GetReferenceLine(earlier);
    const int made = model::objects::InsertPart(whole, line.front() + moved, line.back() + moved);
    if (!made) return false;
    std::erase_if(parts, [&pieces](int id) { return std::ranges::count(pieces, id) > 0; });
    parts.push_back(made);
    madeWhole.insert(made);
    for (const int piece : pieces) models().DeleteObject(piece);
    return true;
}

void qzNextFile_c::JoinSeries(const std::string& file) const {
    if (takesSeries == OfNone) return;
    const auto kindOf = [](int id) {
        const std::vector<Vector_c> line = models().GetReferenceLine(id);
        const bool isUpright = line.size() == 2 && std::hypot(line[1].x - line[0].x, line[1].y - line[0].y) < 1;
        return std::pair(Db().Get<db_part_s>(id)->profile, isUpright);
    };
    std::map<std::pair<std::string, bool>, int> known;
    for (const int id : before) {
        const auto mark = marks.find(id);
        const bool isOfFile = file.empty() ? !Db().Find(id)->father : mark != marks.end() && mark->second.file == file;
        if (Db().Find(id) && isOfFile) known.emplace(kindOf(id), id);
    }
    for (const int id : parts) {
        const auto alike = known.find(kindOf(id));
        if (alike == known.end() || (takesSeries == OfUntold && !qzIsWithoutSeries(id))) continue;
        db_part_s part = *Db().Get<db_part_s>(id);
        part.partNumber = Db().Get<db_part_s>(alike->second)->partNumber;
        part.assemblyNumber = Db().Get<db_part_s>(alike->second)->assemblyNumber;
        Db().Update(part);
    }
}

// One file against what stands here. Ids of parts here but for `moved`, which has pairs: a part of the file, and what it was.
struct qzNextFile_c::Comparison_s {
    std::unordered_set<int> staying, changedHere, agreed;  // agreed: both have changed them alike
    Ids_t movedHere, equal, deleted, outdated;             // equal: of the file, and gone again
    std::vector<std::string> namesOfDeleted;
    std::vector<std::pair<Line_t, int>> leftAsHere;  // where the file has the ends of those that stay as the user has made them
    std::vector<std::pair<int, int>> moved;
    std::map<int, Taken_t> taken;              // what the engineer has changed, by parts of the file
    Ids_t changed, unchanged;                  // unchanged: by the engineer
    Ids_t calledHere;                          // and otherwise by him
    size_t renamed = 0;                        // but else equal
    std::unordered_map<int, FromFile_s> told;  // by what stands for it here
    GuidsByContent_t guids;
    std::string file;
    size_t furtherPieces = 0;  // among `deleted`: more than one of a part
    bool hasSome = false;      // of that file: what has changed, as a rule
    bool isFew = false;        // what stands for it here, which may be so by chance
    bool isVague = false;      // whether what lies near an earlier part is that one

    bool hasMembers = false;  // then plates don't count: connections may have brought them since
    size_t Count(const auto& ids) const {
        return size_t(std::ranges::count_if(ids, [this](int id) { return !hasMembers || !models().IsPlate(id); }));
    }
    void Note(const FromFile_s& one, int standing) {
        for (const std::string& known : {one.content, one.line})
            if (!known.empty()) guids[known] = models().GetGuidText(standing);
    }
    size_t CountStanding() const { return Count(std::views::values(moved)) + Count(staying); }
};

std::string qzNextFile_c::Compare() {
    FindNewParts();
    if (!hasParts) return {};
    ReadMarks();
    KnowCopied();
    const std::string broughtBack = MoveBack();
    JoinArcs();
    JoinPieces();
    PlaceAsSent();
    PlaceAsToldBefore();
    Comparison_s all;
    LeaveEqual(all);
    LeaveSentAndDeleted(all);
    FindFile(all);
    LeaveDeleted(all, FindDeleted(all.file, all.told));
    FindOutdated(all);
    JoinSeries(all.file);
    FindChanges(all);
    TakeChanges(all);
    TakeNames(all);
    NoteFile(all);
    const std::string deletedHere =
        sentence("parts_imported_deleted", all.deleted.size() - all.furtherPieces, msgShortList(all.namesOfDeleted));
    qzLeaveToUser({{sentence("parts_imported_over", all.outdated.size()), all.outdated},
                   {sentence("parts_imported_names", all.calledHere.size(), jointNamesOf(all.calledHere)), all.calledHere}},
                  {{sentence("parts_imported_anew", all.changed.size(), jointNamesOf(all.changed)), all.changed},
                   {sentence("parts_imported_moved", all.movedHere.size(), jointNamesOf(all.movedHere)), all.movedHere},
                   {deletedHere, {}},
                   {parts.empty() ? "" : msgGetText("info", "parts_imported") + ' ' + std::to_string(parts.size()) + '.', parts}});
    return broughtBack + sentence("parts_imported_twice", all.equal.size() - all.movedHere.size() - all.renamed) +
           sentence("parts_imported_changed", all.changedHere.size()) +
           sentence("parts_imported_moved", all.movedHere.size(), jointNamesOf(all.movedHere)) + deletedHere +
           sentence("parts_imported_anew", all.changed.size(), jointNamesOf(all.changed)) +
           sentence("parts_imported_over", all.outdated.size()) +
           sentence("parts_imported_names", all.calledHere.size(), jointNamesOf(all.calledHere));
}

void qzNextFile_c::LeaveEqual(Comparison_s& all) {
    for (const int part : parts) {
        const Shape_s shape = shapeOf(part, UntoldOf(part));
        const int earlier = FindEqual(shape), standing = earlier ? earlier : part;
        FromFile_s& one = all.told[standing];
        one.mark = earlier && !marks.contains(earlier) ? ContentBehind(earlier, shape) : shape.Content();
        for (const std::string& word : wordsWithAxisOf(marks.contains(standing) ? part : standing)) one.mark += ' ' + word;
        one.content = shape.Content(tells(shape.untold, noProfile));
        const db_part_s& his = *Db().Get<db_part_s>(part);
        one.called = {tellsNames ? his.name : "", tellsClasses ? his.group : ""};
        one.line = lineWord(part, shape.untold);
        all.Note(one, standing);
        if (!earlier) continue;
        all.equal.push_back(part);
        all.staying.insert(earlier);
        if (const auto mark = marks.find(earlier); mark != marks.end()) {
            if (mark->second.content != shape.Content()) {
                all.agreed.insert(earlier);
            } else if (isElsewhere(wordsOf(earlier), mark->second.words)) {
                all.movedHere.push_back(earlier);
                all.leftAsHere.emplace_back(EndsInFile(part), earlier);
                continue;
            }
        }
        const auto* record = Db().Get<db_part_s>(earlier);
        const bool isOther = tells(shape.untold, noProfile) && record->profile != shape.profile;
        if (isOther) all.leftAsHere.emplace_back(EndsInFile(part), earlier);
        if (isOther || (tells(shape.untold, noGrade) && record->material != shape.material)) all.changedHere.insert(earlier);
    }
    std::erase_if(parts, [&](int id) { return std::ranges::binary_search(all.equal, id); });
    for (const int id : all.equal) models().DeleteObject(id);
}

void qzNextFile_c::FindFile(Comparison_s& all) {
    all.outdated = OnSameLines(all.staying);
    Ids_t found(all.staying.begin(), all.staying.end());
    found.insert(found.end(), all.outdated.begin(), all.outdated.end());
    isOfSent = true;
    all.moved = FindMoved(all.staying);
    const auto isMember = [](int id) { return !models().IsPlate(id); };
    all.hasMembers = std::ranges::any_of(parts, isMember) || std::ranges::any_of(all.staying, isMember);
    all.isFew = all.CountStanding() < fewestAlike;
    if (2 * all.CountStanding() < all.Count(parts) + all.Count(all.staying)) {  // the file is of another hall
        isOfSent = false;
        all.moved = FindMoved(all.staying);
    }
    const bool isWholeFrame = all.moved.size() >= fewestAlike;  // it may have other profiles at its new place
    for (const auto& [part, earlier] : all.moved)
        if (isWholeFrame || HasItsProfile(part, earlier) || isInPlaceOf(part, earlier)) found.push_back(earlier);
    sortOnce(found);
    const Origin_s origin = FindOrigin(found);
    all.hasSome = !origin.isWhole && isOfSent;
    if (origin.isWhole || all.hasSome) all.file = origin.file;  // else that hall has a row of columns in common with this one
    all.isVague = IsVague(all);
}

// New joists between those of an earlier file look like these, moved. It's no such file if it has all of them, or some in their old places.
bool qzNextFile_c::IsVague(const Comparison_s& all) const {
    Ids_t known;
    for (const auto& [id, mark] : marks)
        if (mark.file == all.file) known.push_back(id);
    if (all.file.empty()) std::ranges::copy(std::views::keys(sent), std::back_inserter(known));
    if (all.CountStanding() >= all.Count(known)) return false;
    const auto isSure = [](const auto& pair) { return isInPlaceOf(pair.first, pair.second); };
    return all.staying.size() + size_t(std::ranges::count_if(all.moved, isSure)) < fewestAlike;
}

bool qzNextFile_c::WasSent(int part) const {
    const std::string untold = UntoldOf(part);
    if (!deletedPlates.empty()) {
        const Shape_s shape = shapeOf(part, untold);
        if (deletedPlates.contains(bodyOf(shape)) || deletedPlates.contains(bodySign + bodyOf(shape, false))) return true;
    }
    if (sentAndDeleted.empty()) return false;
    const Words_t his = wordsOf(part);
    const auto [first, last] = sentAndDeleted.equal_range(endsIn(his));
    return std::any_of(first, last, [&](const auto& one) {
        const auto isAlike = [&](Aspect_e aspect) { return areAlike(aspect, one.second, his); };
        const bool hasItsGrade = !tells(untold, noGrade) || isAlike(Grade);
        const bool hasItsProfile = !tells(untold, noProfile) || (isAlike(Profile) && isAlike(Place));
        return hasItsGrade && hasItsProfile && isAlike(Contour);  // connections may have cut it
    });
}

// Some files have bent parts in pieces, and analysis models have other lines than parts. Those of the file that make up a deleted one
std::vector<Ids_t> qzNextFile_c::FindOnDeletedLines() const {
    std::vector<Ids_t> found;
    std::map<int, Line_t> lines;
    for (const int part : deletedLines.empty() ? Ids_t() : parts) lines.emplace(part, endsOf(part).at);
    for (const auto& [words, pieces] : deletedLines) {
        const auto isAlike = [&](int part) {
            const Words_t his = wordsOf(part);
            return (!tells(UntoldOf(part), noGrade) || his[Grade] == words[Grade]) && his[Profile] == words[Profile];
        };
        Ids_t making;
        double missing = 0;
        for (const Piece_t& piece : pieces) missing += geometry::Distance(piece[0], piece[1]);
        for (const auto& [part, line] : lines) {
            if (line.empty() ? !isBentAs(part, pieces)
                             : std::ranges::none_of(pieces, [&line](const Piece_t& piece) { return liesOn(piece, line); }))
                continue;
            if (!isAlike(part)) continue;
            making.push_back(part);
            missing = line.empty() ? 0 : missing - geometry::Distance(line[0], line[1]);
        }
        if (making.empty() || std::abs(missing) > samePiece * double(pieces.size())) {
            const Line_t was = pieces.size() == 1 ? Line_t{pieces[0][0], pieces[0][1]} : Line_t();
            const auto isCutElsewhere = [&](const auto& line) { return areOneButForCuts(line.second, was) && isAlike(line.first); };
            const auto one = std::ranges::find_if(lines, isCutElsewhere);
            if (one == lines.end()) continue;
            making = {one->first};
        }
        for (const int part : making) lines.erase(part);
        found.push_back(std::move(making));
    }
    return found;
}

// Who imports a file of which nothing else stands here wants all of it again.
void qzNextFile_c::LeaveSentAndDeleted(Comparison_s& all) {
    const Ids_t whole = parts;
    Ids_t gone;
    std::ranges::copy_if(whole, std::back_inserter(gone), [this](int id) { return WasSent(id); });
    std::vector<Ids_t> inPieces = FindOnDeletedLines();
    for (Ids_t pieces : std::views::values(deletedSinceCopied)) {
        std::erase_if(pieces, [](int id) { return !Db().Find(id); });
        if (!pieces.empty()) inPieces.push_back(std::move(pieces));
    }
    for (const Ids_t& pieces : inPieces) gone.insert(gone.end(), pieces.begin(), pieces.end());
    sortOnce(gone);
    isOfSent = true;
    if (!gone.empty() && all.staying.size() < fewestAlike)
        for (const auto& [part, earlier] : FindMoved(all.staying))
            if (marks.contains(earlier)) std::erase(gone, part);  // that one may have moved there
    if (gone.empty()) return;
    std::erase_if(parts, [&gone](int id) { return std::ranges::binary_search(gone, id); });
    const bool isRestStanding = !all.staying.empty() || !FindMoved(all.staying).empty();
    parts = whole;
    if (!isRestStanding) return;
    LeaveDeleted(all, gone);
    for (const Ids_t& pieces : inPieces) all.furtherPieces += pieces.size() - 1;
}

void qzNextFile_c::LeaveDeleted(Comparison_s& all, const Ids_t& deleted) {
    if (deleted.empty()) return;
    all.deleted.insert(all.deleted.end(), deleted.begin(), deleted.end());
    Ids_t others = std::exchange(parts, deleted);
    std::erase_if(others, [&deleted](int id) { return std::ranges::count(deleted, id) > 0; });
    const Ids_t inTheirPlace = OnSameLines(all.staying);
    all.staying.insert(inTheirPlace.begin(), inTheirPlace.end());
    parts = std::move(others);
    std::vector<Vector_c> ends;
    for (const int id : deleted) {
        if (!models().IsPlate(id)) std::ranges::copy(endsOf(id).at, std::back_inserter(ends));
        all.namesOfDeleted.push_back(qzNameAndPlace(id));
        models().DeleteObject(id);
        all.told.erase(id);
    }
    all.outdated = OnSameLines(all.staying);
    all.moved = FindMoved(all.staying);
    LeaveDeleted(all, FindPlatesAt(ends, all.moved));
}

void qzNextFile_c::FindOutdated(Comparison_s& all) const {
    for (const auto& [id, mark] : marks)
        if (!all.hasSome && mark.file == all.file && !all.staying.contains(id) && (hasPlates || !models().IsPlate(id)) &&
            IsOfSender(id, mark))
            all.outdated.push_back(id);
    for (const auto& [part, earlier] : all.moved)
        if (isOfSent && (all.hasSome || !marks.contains(earlier))) all.outdated.push_back(earlier);
    std::ranges::copy_if(inOtherPieces, std::back_inserter(all.outdated), [&all](int id) { return !all.staying.contains(id); });
    const bool isWhole = !all.staying.empty() || (!all.isFew && !all.isVague);  // who sends only what he has changed sends nothing else
    if (isOfSent && isWhole && tellsProfiles) std::ranges::copy(FindLeftOut(all), std::back_inserter(all.outdated));
    sortOnce(all.outdated);
}

// Or else he has answered an earlier export, and ours has crossed his file in the mail.
bool qzNextFile_c::HasHadLast(const Comparison_s& all) const {
    size_t asLast = 0, asEarlier = 0;
    const auto weigh = [&](int earlier, const Words_t& his) {
        const auto last = sent.find(earlier);
        if (last == sent.end() || his.size() < End) return;
        const auto isNearer = [&his](const Words_t& one, const Words_t& other) {
            const auto hasEnds = [&his](const Words_t& words) { return std::equal(&his[Ends], &his[Ends] + 6, &words[Ends]); };
            return (his[Profile] == one[Profile] && his[Profile] != other[Profile]) || (hasEnds(one) && !hasEnds(other));
        };
        const std::vector<Words_t>& states = sentBefore.at(earlier);
        if (std::ranges::any_of(states, [&](const Words_t& state) { return isNearer(state, last->second); }))
            ++asEarlier;
        else if (std::ranges::all_of(states, [&](const Words_t& state) { return isNearer(last->second, state); }))
            ++asLast;
    };
    for (const auto& [part, earlier] : all.moved)
        if (sentBefore.contains(earlier)) weigh(earlier, wordsOf(part));
    for (const int id : all.staying) {
        if (!sentBefore.contains(id)) continue;
        const auto mark = marks.find(id);
        const bool isOther = all.changedHere.contains(id) || std::ranges::count(all.movedHere, id);
        weigh(id, isOther && mark != marks.end() ? mark->second.words : wordsOf(id));
    }
    return asEarlier <= asLast;
}

// Or else the copy of the model went to somebody else.
bool qzNextFile_c::HasHadCopy(const std::unordered_set<int>& inFile) const {
    return std::ranges::any_of(inFile, [this](int id) {
        const auto one = exports.find(id);
        return one != exports.end() && copies.contains(one->second) && newest.contains(id) && !marks.contains(id);
    });
}

// Of the members that were sent with most of these, those that the file no longer has. Plates and bent parts have no place in some.
Ids_t qzNextFile_c::FindLeftOut(const Comparison_s& all) const {
    std::unordered_set<int> inFile = all.staying;
    for (const auto& [part, earlier] : all.moved) inFile.insert(earlier);
    std::map<int, size_t> found;  // by exports
    std::map<int, Ids_t> lacking;
    const bool hasHadLast = HasHadLast(all), hasHadCopy = HasHadCopy(inFile);
    const auto hasHad = [&](int id, int exported) {
        if (!newest.contains(id)) return true;
        return copies.contains(exported) ? hasHadCopy : hasHadLast || exported != lastExport;
    };
    for (const auto& [id, exported] : exports) {
        const db_part_s& part = *Db().Get<db_part_s>(id);
        const bool isBent = part.radius != 0 || part.contour.size() > 2,
                   isPlate = hasAxesAlone ? model::objects::isPlate(part) : models().IsPlate(id);
        if ((isBent && !hasPlates) || (isPlate && (!hasPlates || hasAxesAlone)) || models().IsItem(id)) continue;
        if (inFile.contains(id))
            ++found[exported];
        else if (!marks.contains(id) && hasHad(id, exported))
            lacking[exported].push_back(id);
    }
    const auto last = std::ranges::max_element(found, {}, [](const auto& one) { return one.second; });
    if (last == found.end() || lacking[last->first].size() > last->second) return {};  // only some of them have come back
    return lacking[last->first];
}

void qzNextFile_c::FindChanges(Comparison_s& all) const {
    std::vector<Line_t> lines;
    for (const int part : parts) lines.push_back(wholeLineOf(part));
    const bool hasHadLast = HasHadLast(all);
    std::erase_if(all.moved, [&](const auto& pair) {
        const auto& [part, earlier] = pair;
        if (!std::ranges::binary_search(all.outdated, earlier) || isPiece(wholeLineOf(part), wholeLineOf(earlier), lines)) return true;
        if ((all.isVague || (all.isFew && IsCalledOtherwise(part, earlier))) && !isInPlaceOf(part, earlier)) return true;
        std::vector<Words_t> known, others;
        Words_t his = wordsOf(part);
        if (const auto one = sent.find(earlier); one != sent.end()) known.push_back(one->second);
        if (const auto states = sentBefore.find(earlier); states != sentBefore.end()) others = states->second;
        const auto isCutSo = [&](const Words_t& words) { return hasAxesAlone || madeWhole.contains(part) || isCutAsSent(part, words); };
        for (const auto* const some : {&others, &known})
            if (const auto state = std::ranges::find_if(*some, isCutSo); state != some->end()) his[Cuts] = (*state)[Cuts];
        const auto mark = marks.find(earlier);
        const bool isMarked = mark != marks.end() && mark->second.words.size() >= End;
        if (isMarked && mark->second.words.size() > axis && isCutSo(mark->second.words)) his[Cuts] = mark->second.words[Cuts];
        const Words_t mine = wordsOf(earlier);
        if (isCutByConnections(part, earlier)) his[Cuts] = mine[Cuts];
        if (!hasHadLast && !others.empty()) std::swap(known, others);
        if (isMarked) known.push_back(mark->second.words);
        std::optional<Taken_t> changes = changesBeside(mine, known, others, his, UntoldOf(part));
        if (changes && areBothLonger(part, earlier, known)) changes.reset();
        if (changes) all.taken[part] = *changes;
        if (changes || !IsAsImported(earlier, part)) return !changes;
        all.taken[part].fill(true);
        return false;
    });
}

void qzNextFile_c::TakeChanges(Comparison_s& all) {
    Ids_t changing;
    for (const auto& [part, earlier] : all.moved)
        if (std::ranges::any_of(all.taken[part], std::identity())) changing.push_back(earlier);
    const cmdSteelBeside_c beside(changing, cmdSteelBeside_c::RESHAPED);
    if (!all.moved.empty()) {
        Ids_t moving = parts;
        for (const auto& [part, earlier] : all.moved) moving.push_back(earlier);
        model::objects::NoteContactsOfFile(moving);
    }
    {
        const model::objects::Postponed_c untilAllAreThere;
        for (const auto& [part, earlier] : all.moved) {
            if (std::ranges::any_of(all.taken[part], std::identity())) {
                if (!becomes(earlier, part, UntoldOf(part), all.taken[part])) continue;
                all.changed.push_back(earlier);
            } else if (!LeaveAsHere(part, earlier, all)) {
                continue;
            }
            const FromFile_s& one = all.told[earlier] = all.told.extract(part).mapped();
            all.Note(one, earlier);
            marks.erase(earlier);
        }
    }
    std::unordered_set<int> kept(all.changed.begin(), all.changed.end());
    kept.insert(all.unchanged.begin(), all.unchanged.end());
    std::erase_if(all.outdated, [&kept](int id) { return kept.contains(id); });
    std::erase_if(parts, [](int id) { return !Db().Find(id); });
    LeavePlatesAsHere(all);
    if (!all.changed.empty()) {
        const model::objects::PiecesOfFile_c asConnectionsMakeThem(parts);
        model::objects::Settle();
    }
    LeaveToConnections(all);
    beside.Tell();
}

// New plates at the ends of such a part go along with it. Where its connection has one, that is it.
void qzNextFile_c::LeavePlatesAsHere(Comparison_s& all) {
    for (const auto& [his, earlier] : all.leftAsHere) {
        const Line_t now = endsOf(earlier).at;
        for (size_t end = 0; end < std::min(his.size(), now.size()); ++end) {
            const Vector_c by = now[end] - his[end];
            const auto hasOne = [&, part = earlier](int plate) {
                geometry::Extrema_c box;
                for (const Vector_c& p : cornersOf(plate)) box.Add(p + by);
                return std::ranges::any_of(models().ObjectsInBox(box), [part](int id) {
                    const int connection = Db().Find(id)->father;
                    return connection && models().IsPlate(id) && std::ranges::count(models().GetConnection(connection).parts, part) > 0;
                });
            };
            const Ids_t plates = FindPlatesAt({his[end]}, all.moved);
            Ids_t following;
            for (const int plate : plates) hasOne(plate) ? void(models().DeleteObject(plate)) : following.push_back(plate);
            if (geometry::Length(by) > samePiece && !following.empty()) models().MoveObjects(following, by);
            LeaveToConnections(all);
        }
    }
}

// What the other firm's connections have made, and ours have, too
void qzNextFile_c::LeaveToConnections(Comparison_s& all) {
    std::erase_if(parts, [&](int id) {
        if (Db().Find(id)) return false;
        all.equal.push_back(id);
        all.told.erase(id);
        return true;
    });
}

bool qzNextFile_c::LeaveAsHere(int part, int earlier, Comparison_s& all) const {  // only the user has changed it
    const Words_t mine = wordsOf(earlier);
    Words_t his = wordsOf(part);
    if (isCutByConnections(part, earlier)) his[Cuts] = mine[Cuts];
    const std::string untold = UntoldOf(part);
    const bool isOther =
        (tells(untold, noProfile) && mine[Profile] != his[Profile]) || (tells(untold, noGrade) && mine[Grade] != his[Grade]);
    bool isSame = true;  // but for what files don't tell: a twist, say
    for (size_t i = 0; i < End; ++i) isSame &= areAlike(i, mine, his);
    const Line_t ends = EndsInFile(part);
    if (!models().DeleteObject(part)) return false;
    if (isOther || !isSame) all.leftAsHere.emplace_back(ends, earlier);
    all.equal.push_back(part);
    all.unchanged.push_back(earlier);
    if (isOther)
        all.changedHere.insert(earlier);
    else if (!isSame)
        all.movedHere.push_back(earlier);
    return true;
}

// What the engineer calls otherwise is called so here, unless the user has given it a name of his own. So are classes.
void qzNextFile_c::TakeNames(Comparison_s& all) {
    std::map<int, qzCalled_s> changes;
    std::set<int> otherwise;
    for (const auto& [field, part] : {std::pair(&qzCalled_s::name, &db_part_s::name), {&qzCalled_s::group, &db_part_s::group}}) {
        std::map<int, std::string> news;
        std::set<int> kept;
        size_t asTold = 0;
        for (const auto& [id, one] : all.told) {
            const std::string& his = one.called.*field;
            const auto known = called.find(id);
            if (his.empty() || known == called.end() || !Db().Find(id) || Db().Find(id)->father) continue;
            const auto isKnown = [&](const std::string& name) {
                return std::ranges::any_of(known->second, [&](const qzCalled_s& word) { return qzIsCalled(name, word.*field); });
            };
            const std::string& mine = Db().Get<db_part_s>(id)->*part;
            if (std::ranges::all_of(known->second, [&](const qzCalled_s& word) { return (word.*field).empty(); })) continue;
            if (isKnown(his))
                ++asTold;
            else if (!qzIsCalled(his, mine))
                isKnown(mine) && !model::objects::IsLocked(id) ? void(news.emplace(id, his)) : void(kept.insert(id));
        }
        if (asTold == 0 && news.size() + kept.size() >= fewestAlike) continue;  // his program has words of its own for all
        for (const auto& [id, name] : news) changes[id].*field = name;
        otherwise.merge(kept);
    }
    all.calledHere.assign(otherwise.begin(), otherwise.end());
    for (const auto& [id, to] : changes) {
        const std::unique_ptr<coPart_c> part = openPart(id);
        if (!part) continue;
        if (!to.name.empty()) part->Record().name = to.name;
        if (!to.group.empty()) part->Record().group = to.group;
        if (!part->Modify() || std::ranges::count(all.changed, id)) continue;
        all.changed.push_back(id);
        if (!std::ranges::count(all.movedHere, id)) ++all.renamed;
    }
}

void qzNextFile_c::NoteFile(Comparison_s& all) {
    if (all.file.empty()) all.file = models().GetGuidText(all.told.begin()->first);
    if (all.hasSome) all.guids.merge(GuidsByContent_t(lastFiles[all.file]));
    const auto isMarked = [&](int id) {  // earlier versions wrote no words
        const auto mark = marks.find(id);
        return mark != marks.end() && !all.agreed.contains(id) && (mark->second.file != all.file || !mark->second.words.empty());
    };
    std::unordered_set<int> ours = all.changedHere;  // he may not have had the last export yet
    for (const Ids_t& some : {all.unchanged, all.movedHere}) ours.insert(some.begin(), some.end());
    if (hasAxesAlone) ours.insert(all.staying.begin(), all.staying.end());  // placed as ours, they are equal whatever he has had
    for (const auto& [id, one] : all.told) {
        const auto isNoted = [&one](const qzCalled_s& known) {
            return (one.called.name.empty() || qzIsCalled(one.called.name, known.name)) &&
                   (one.called.group.empty() || qzIsCalled(one.called.group, known.group));
        };
        const bool isOfOther = marks.contains(id) && marks.at(id).file != all.file,
                   isNewToSender = !sender.empty() && !isOfOther && toldBy[id].insert(sender).second;
        if (isMarked(id) && !isNewToSender && std::ranges::any_of(called[id], isNoted)) continue;
        std::string senders;
        for (const std::string& one : toldBy[id]) senders += ' ' + one;
        const int number = ours.contains(id) ? answered[id] : lastExport;
        models().SetAttribute(id, markName,
                              models().GetGuidText(id) + ' ' + all.file + ' ' + one.mark + ' ' +
                                  (number ? exportSign + std::to_string(number) + ' ' : "") + qzCalledWord(one.called) + senders);
    }
    WriteLastFile(all.file, std::move(all.guids));
}

std::string qzNextFile_c::CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>& elsewhere, const Ids_t& leftOut,
                                       Ids_t staying) {
    const geometry::SystemScope global{geoTransformation_t()};
    FindNewParts();
    ReadMarks();
    GuidsByContent_t guids = lastFiles[source];
    std::unordered_map<int, FromFile_s> told;
    Ids_t equal;
    for (const int part : parts) {
        const Shape_s shape = shapeOf(part, UntoldOf(part));
        told[part].content = shape.Content();
        if (FindEqual(shape)) equal.push_back(part);
    }
    const Ids_t deleted = FindDeleted(source, told);
    std::vector<std::string> namesOfDeleted;
    std::ranges::transform(deleted, std::back_inserter(namesOfDeleted), qzNameAndPlace);
    for (const Ids_t& gone : {equal, deleted})
        for (const int part : gone) models().DeleteObject(part);
    std::erase_if(parts, [](int id) { return !Db().Find(id); });
    JoinSeries("");
    for (const int part : parts) {
        std::string mark = models().GetGuidText(part) + ' ' + source + ' ' + told[part].content;
        for (const std::string& word : wordsOf(part)) mark += ' ' + word;
        models().SetAttribute(part, markName, mark);
        guids[told[part].content] = models().GetGuidText(part);
    }
    if (!parts.empty()) WriteLastFile(source, std::move(guids));

    if (!elsewhere.empty()) {
        Ids_t all = parts;
        for (const qzMovedPart_s& one : elsewhere) all.push_back(one.part);
        model::objects::NoteContactsOfFile(all);
        const model::objects::Postponed_c untilAllAreThere;
        movedParts = moveEnds(elsewhere);
    }
    for (const qzMovedPart_s& one : elsewhere)
        if (!std::ranges::count(movedParts, one.part)) staying.push_back(one.part);
    if (!movedParts.empty()) const model::ChangeBracket connectionsFollowAtItsEnd;
    qzLeaveToUser({{sentence("parts_imported_over", leftOut.size()), leftOut},
                   {sentence("parts_imported_elsewhere", staying.size(), jointNamesOf(staying)), staying}},
                  {{sentence("parts_imported_anew", movedParts.size(), jointNamesOf(movedParts)), movedParts}});
    return (parts.empty() ? "" : msgGetText("info", "parts_imported") + ' ' + std::to_string(parts.size()) + ". ") +
           sentence("parts_imported_twice", equal.size()) +
           sentence("parts_imported_deleted", deleted.size(), msgShortList(namesOfDeleted)) +
           sentence("parts_imported_anew", movedParts.size(), jointNamesOf(movedParts)) +
           sentence("parts_imported_elsewhere", staying.size(), jointNamesOf(staying)) + sentence("parts_imported_over", leftOut.size());
}
