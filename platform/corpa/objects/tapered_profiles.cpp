/*
 * Splits the name of a tapered section into names for two pieces, joins two such names again, and
 * keeps a piece in place when it gets its new name. No syntax of names is built in: numbers in the
 * text are exchanged on trial, and the catalogue's outlines decide whether the result fits.
 * Joining tests its candidates by dividing them again, so both ways follow the same rule.
 */
#include "corpa/objects/tapered_profiles.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/place.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"

namespace model::objects {

namespace {

// In HI300-600-8-12*200 the numbers begin at 2, 6, 10, 12 and 15. One at the very end has no
// character after it, hence the limit to the size of the text.
std::vector<std::pair<size_t, size_t>> numbersIn(const std::string& profile) {  // where they begin, how long they are
    constexpr const char* digits = "0123456789.";
    std::vector<std::pair<size_t, size_t>> numbers;
    for (size_t from = profile.find_first_of(digits), end; from != profile.npos; from = profile.find_first_of(digits, end)) {
        end = std::min(profile.find_first_not_of(digits, from), profile.size());
        numbers.emplace_back(from, end - from);
    }
    return numbers;
}

// The text must have at least `at` + values.size() numbers, as the places are not checked here.
std::string withNumbers(std::string profile, size_t at, const std::vector<std::string>& values) {
    const auto numbers = numbersIn(profile);
    for (size_t i = values.size(); i-- > 0;)  // from behind: the places before stay right
        profile.replace(numbers[at + i].first, numbers[at + i].second, values[i]);
    return profile;
}

constexpr size_t sizesOfAnEnd[] = {1, 2};  // its height, or height and width

}  // namespace

bool DivideProfile(const std::string& whole, double share, std::string& first, std::string& second) {
    ::catalogs::ProfileManager_i* catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    std::vector<double> places;
    if (!catalog || !catalog->GetCrossSectionLocations(whole, places) || places.size() < 2) return true;  // the same all along
    // Outlines are compared point by point in their order, so the same shape counts as different
    // if it begins at another point.
    const auto isSame = [&](const std::string& piece, double at, double there) {
        ::catalogs::Outlines_t a, b;
        return catalog->GetCrossSections(piece, at, 0, 1, a) && catalog->GetCrossSections(whole, there, 0, 1, b) && a.size() == b.size() &&
               std::ranges::equal(a, b, [](const auto& one, const auto& other) {
                   return std::ranges::equal(one, other,
                                             [](const auto& p, const auto& q) { return std::hypot(p.y - q.y, p.z - q.z) < 0.1; });
               });
    };
    if (std::ranges::all_of(places, [&](double place) { return isSame(whole, 0, place); })) return true;
    const auto numbers = numbersIn(whole);
    const auto sizeAt = [&](size_t i) { return std::atof(whole.c_str() + numbers[i].first); };
    // With a share of 0.5, HI300-600-8-12*200 gets 450 in the middle: HI300-450-8-12*200 and
    // HI450-600-8-12*200. With two sizes at an end, a pair is exchanged for a pair. After a
    // failure the results may hold the last trial, so they count only on true.
    for (const size_t count : sizesOfAnEnd)
        for (size_t at = 0; at + 2 * count <= numbers.size(); ++at) {
            std::vector<std::string> middle;
            for (size_t i = at; i < at + count; ++i) {
                // Rounding to tenths moves a size by 0.05 at most, which is less than the 0.1 that
                // the comparison allows.
                const double size = std::lerp(sizeAt(i), sizeAt(i + count), share);
                middle.push_back(Model_i::Get()->FormatList(std::vector{std::round(size * 10) / 10}));
            }
            first = withNumbers(whole, at + count, middle);
            second = withNumbers(whole, at, middle);
            if (isSame(first, 0, 0) && isSame(first, 1, share) && isSame(second, 0, share) && isSame(second, 1, 1)) return true;
        }
    return false;
}

void GiveProfile(db_part_s& piece, const std::string& profile) {
    PartAxes_s whole, own;
    // The old place has to be taken before the profile changes, as the new section may lie
    // elsewhere about the same line.
    const bool isPlaced = profile != piece.profile && PlacePart(piece, whole);
    piece.profile = profile;
    if (!isPlaced || !PlacePart(piece, own)) return;
    const Vector_c by = whole.frame.start - own.frame.start;
    const solids::PartFrame_s plain = solids::PlacePart(own.a, own.b, piece.up, {}, 0, 0);
    // Both ends get the same shift, so the piece moves sideways without turning.
    for (std::array<double, 3>* const offset : {&piece.place.d1, &piece.place.d2}) {
        (*offset)[1] += std::round(geometry::Dot(by, plain.y) * 1e6) / 1e6;
        (*offset)[2] += std::round(geometry::Dot(by, plain.z) * 1e6) / 1e6;
    }
}

std::string JoinProfiles(const std::string& start, const std::string& end, double share) {
    const auto numbers = numbersIn(end);
    const size_t common = std::min(numbers.size(), numbersIn(start).size());
    for (const size_t count : sizesOfAnEnd)
        for (size_t at = 0; at + count <= common; ++at) {
            std::vector<std::string> last;
            for (size_t i = at; i < at + count; ++i) last.push_back(end.substr(numbers[i].first, numbers[i].second));
            const std::string whole = withNumbers(start, at, last);
            std::string head, tail;
            // From HI300-450 and HI450-600, the first trial is HI450-450. If that is the same all
            // along, dividing it succeeds but leaves head and tail empty, so both must be
            // compared. The next trial, HI300-600, gives both names back.
            if (DivideProfile(whole, share, head, tail) && head == start && tail == end) return whole;
        }
    return {};
}

}  // namespace model::objects
