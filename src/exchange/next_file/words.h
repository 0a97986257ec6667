#pragma once

// What files have told of a part, as words that its mark and the list of sent parts keep: one for each of what can be changed by itself.

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "exchange/next_file/lines.h"

namespace next_file {

constexpr char noProfile = 'p', noGrade = 'g';  // what a file may not tell
inline bool tells(const std::string& untold, char what) { return untold.find(what) == untold.npos; }

// What can be changed of a part, each by itself: one word for each.
enum Aspect_e : size_t { Profile, Grade, Place, Contour, Cuts, Ends, End = Ends + 6 };  // Ends: their coordinates
constexpr size_t middle = End;           // where the section lies, however its place is told; earlier versions wrote none
constexpr size_t setbacks = middle + 1;  // of both ends as an export told them, whoever had cut them; neither did these
constexpr size_t axis = setbacks + 2;    // these ends, and where the height of the section points; nor these
constexpr char bentSign[] = "bent";      // stands there in their place, before where a bent part began, and its straight pieces
using Words_t = std::vector<std::string>;

std::string word(const std::string& text);
Words_t wordsIn(const std::string& text);
std::string contourWord(const db_part_s&);
Words_t wordsOf(int part);
Words_t wordsWithAxisOf(int part);  // and where its steel ends, for files that have it by another line
uint64_t hashOf(std::string_view bytes, uint64_t hash = 14695981039346656037u);

bool areAlike(size_t aspect, const Words_t&, const Words_t&);
bool isElsewhere(const Words_t& now, const Words_t& before);
std::string endsIn(const Words_t&);
std::vector<Vector_c> endsFrom(const Words_t&);  // none: it had no such ends, or an earlier version wrote less

struct Sent_s {                      // of a straight member, as an export has told it
    std::array<Vector_c, 2> points;  // by which it was placed,
    Line_t ends;                     // and where its steel ended, in the middle of its section
    Vector_c height;
    std::array<double, 2> setbacks;  // to there from where it was drawn
};
std::optional<Sent_s> sentFrom(const Words_t&);
std::optional<Sent_s> sentFrom(const Words_t&, int part);  // none, too, if that is no such member any more

constexpr char lineSign = '/';  // before the profile of a straight member, and its line: one word
std::string lineWord(int part, const std::string& untold);
std::pair<std::string, Line_t> lineFrom(std::string lineWord);

}  // namespace next_file
