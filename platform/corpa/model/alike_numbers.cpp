/*
 * Finds the number whose objects are all as good as equal to a given object. Numbers wait in one
 * list until Find sorts them by their rough text, and those of the wanted kind by span as well, so
 * that forms are compared with few candidates. Fits then takes the objects of a candidate into its
 * likeness, as far as no earlier call has done so.
 */
#include "corpa/model/alike_numbers.h"

#include <algorithm>

#include "corpa/model/number_run.h"

namespace model {

namespace {

numbering::Settings_s withoutTolerance(numbering::Settings_s settings) {
    settings.tolerance = settings.tolerance1 = settings.tolerance2 = settings.tolerance3 = settings.smallTolerance = 0;
    return settings;
}

}  // namespace

AlikeNumbers_c::AlikeNumbers_c(const numbering::Settings_s& settings, MarkOf_t markOf)
    : exact(withoutTolerance(settings)), exactly(exact), markOf(std::move(markOf)) {}

// `taken` goes on from where the last call stopped. The first three objects are taken without a
// look at their keys, later ones only if their key is new. Once isOne is false it stays so, and
// the number fits nothing.
bool AlikeNumbers_c::Fits(Comparer_c& comparer, Number_s& one, const std::vector<Form_s>& forms) {
    constexpr size_t few = 3;
    for (; one.isOne && one.taken < one.objects.size(); ++one.taken) {
        const int next = one.objects[one.taken];
        const bool isNew = one.taken < few || one.known.insert(shapeKey(exactly, next, markOf)).second;
        if (isNew) one.isOne = one.likeness.Take(comparer.FormsOf(next, markOf));
    }
    return one.isOne && one.likeness.Holds(forms);
}

int AlikeNumbers_c::Find(Comparer_c& comparer, int object, int wanted, const std::function<bool(int number)>& isOpen) {
    for (const int number : unsorted) kinds[comparer.RoughText(numbers[number].objects.front(), markOf)].unsorted.push_back(number);
    unsorted.clear();
    const auto alike = kinds.find(comparer.RoughText(object, markOf));
    if (alike == kinds.end()) return 0;
    Kind_s& kind = alike->second;
    for (const int number : kind.unsorted) kind.bySpan.emplace(comparer.SpanOf(numbers[number].objects.front()), number);
    kind.unsorted.clear();
    const double span = comparer.SpanOf(object), room = 4 * comparer.LargestTolerance();
    std::set<int> candidates;
    const auto consider = [&](auto first, auto last) {
        for (; first != last; ++first)
            if (isOpen(first->second)) candidates.insert(first->second);
    };
    const std::multimap<double, int>& all = kind.bySpan;
    // With a largest tolerance of 1 the room is 4, so a span of 100 looks from 96 to 104. The
    // lower bound stays above 0, where the unknown spans lie; an object whose own span is 0 looks
    // at them all.
    const double least = span == 0 ? 0 : std::max(span - room, 1e-3);
    consider(all.lower_bound(least), span == 0 ? all.end() : all.upper_bound(span + room));
    if (span > 0) consider(all.begin(), all.upper_bound(0));  // nobody knows how far they reach
    if (candidates.empty()) return 0;
    const std::vector<Form_s> forms = comparer.FormsOf(object, markOf);
    if (forms.empty()) return 0;
    if (candidates.contains(wanted) && Fits(comparer, numbers[wanted], forms)) return wanted;
    const auto found = std::ranges::find_if(candidates, [&](int number) { return Fits(comparer, numbers[number], forms); });
    return found == candidates.end() ? 0 : *found;
}

}  // namespace model
