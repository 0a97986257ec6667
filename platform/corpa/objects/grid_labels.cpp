/*
 * Turns heights into label text, finds out whether a label tells the height of its level, and
 * carries series of names on. A label counts as a height if the former height, written out, gives
 * exactly that text; then the new height takes its place, and other labels stay as they are.
 * FollowedLabels does this word by word, with heights summed up from the distances in the grid's
 * text. ContinuedLabels rests on NextLabel alone.
 */
#include "corpa/objects/grid_labels.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <sstream>

#include "corpa/model/model.h"
#include "fundora/conversion.h"
#include "fundora/text.h"

namespace model::objects {

std::string MetricHeight(double height) { return tools::FormatText("%+.10g", std::round(height * 1000) / 1000); }

std::string DecimalFeet(double height) {
    const double feet = std::round(height / 304.8 * 1000) / 1000;
    return tools::FormatText("%+.10g%s", feet, feet ? "'" : "");
}

std::string FeetAndInches(double height) {
    int feet, inches, numerator, denominator;
    conversion::split_imperial(std::abs(height), feet, inches, numerator, denominator);
    if (!feet && !inches && !numerator) return "+0";
    std::string text = (height < 0 ? "-" : "+") + std::to_string(feet) + '\'';
    if (inches || numerator) text += '-' + std::to_string(inches);
    return numerator ? text + '-' + std::to_string(numerator) + '/' + std::to_string(denominator) : text;
}

// Counts up from the last character and carries to the left: Az becomes Ba and Z becomes AA. Where
// digits meet something else the carry ends and a 1 is put in, so X9 becomes X10. If the carry
// reaches a sign that is neither digit nor letter, there is no next label.
std::string NextLabel(std::string label) {
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    for (size_t i = label.size(); i-- > 0;) {
        const char c = label[i], first = isDigit(c) ? '0' : c >= 'a' ? 'a' : 'A', last = isDigit(c) ? '9' : first + 25;
        if (c < first || c > last) return "";
        if (c != last) {
            ++label[i];
            return label;
        }
        label[i] = first;
        if (i && isDigit(label[i - 1]) == isDigit(c)) continue;
        return label.insert(i, 1, isDigit(c) ? '1' : first);
    }
    return "";
}

namespace {

std::string inMetres(double height, size_t decimals, char point) {
    std::string text = tools::FormatText("%+.*f", int(decimals), height / 1000);
    std::ranges::replace(text, '.', point);
    return text;
}

}  // namespace

std::string FollowedHeight(const std::string& label, double was, double now) {
    if (label == MetricHeight(was)) return MetricHeight(now);
    if (const size_t point = label.find_first_of(".,"); point != std::string::npos) {
        constexpr size_t most = 3;
        const size_t decimals = label.size() - point - 1;
        // Decimals grow to three where the new height would be rounded: +3.60 becomes +3.65 at
        // 3650, but +3.655 at 3655. The comparison has to come first, as the subtraction is
        // unsigned.
        const bool losesSome = decimals < most && std::abs(std::remainder(now, std::pow(10, most - decimals))) > 0.05;
        if (decimals <= most && label == inMetres(was, decimals, label[point]))
            return inMetres(now, losesSome ? most : decimals, label[point]);
    }
    return label == DecimalFeet(was) || label == FeetAndInches(was) ? FeetAndInches(now) : label;
}

std::vector<double> HeightsOf(const std::string& coordinates) {
    std::vector<double> list;
    if (!Model_i::Get()->ParseList(coordinates, list)) return {};
    std::partial_sum(list.begin(), list.end(), list.begin());
    return list;
}

std::string FollowedLabels(const Levels_s& now, const Levels_s& former) {
    if (now.labels != former.labels || now.coordinates == former.coordinates) return now.labels;
    const std::vector<double> was = HeightsOf(former.coordinates), is = HeightsOf(now.coordinates);
    std::istringstream in(now.labels);
    const std::vector<std::string> words{std::istream_iterator<std::string>(in), {}};
    if (words.empty() || words.size() < was.size() || is.empty()) return now.labels;
    const bool isInFeet = now.labels.find('\'') != std::string::npos;
    const auto atHeight = [&](size_t i, double height) {
        // +0 reads the same in millimetres and in feet, so a foot mark anywhere in the labels
        // decides.
        return isInFeet && words[i] == FeetAndInches(0) && was[i] == 0 ? FeetAndInches(height) : FollowedHeight(words[i], was[i], height);
    };
    std::string labels;
    for (size_t i = 0; i < std::max(is.size(), words.size()); ++i) {
        constexpr double other = 1000;
        const size_t known = std::min(i, words.size() - 1);
        // A word tells a height if it would change with its level 1000 higher. Past the last word
        // that word serves again: +0 +3600 with a new level at 7200 goes on with +7200.
        const bool isHeight = known < was.size() && atHeight(known, was[known] + other) != words[known];
        if (isHeight ? i >= is.size() : i > known) break;  // names wait until their level comes back
        labels += (labels.empty() ? "" : " ") + (isHeight ? atHeight(known, is[i]) : words[known]);
    }
    return labels;
}

// A single label is no series, nor is 1 2 4. With fewer lines than labels the end is cut off.
std::vector<std::string> ContinuedLabels(std::vector<std::string> labels, size_t lines) {
    for (size_t i = 1; i < labels.size(); ++i)
        if (labels[i] != NextLabel(labels[i - 1])) return {};
    if (labels.size() < 2) return {};
    while (labels.size() < lines) labels.push_back(NextLabel(labels.back()));
    labels.resize(lines);
    return labels;
}

}  // namespace model::objects
