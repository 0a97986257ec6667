#pragma once

// Which number of a series stands for what is as good as equal, where the keys don't tell (see forms.h). Only for the sources of this
// folder.

#include <functional>
#include <map>
#include <set>
#include <string>
#include <unordered_map>

#include "corpa/model/compare.h"
#include "corpa/model/forms.h"

namespace model {

class AlikeNumbers_c {
public:
    using MarkOf_t = std::function<std::string(int member)>;
    AlikeNumbers_c(const numbering::Settings_s&, MarkOf_t);
    AlikeNumbers_c(const AlikeNumbers_c&) = delete;  // its comparer looks at its settings
    AlikeNumbers_c& operator=(const AlikeNumbers_c&) = delete;

    void Add(int object, int number) {
        Number_s& one = numbers[number];
        if (one.objects.empty()) unsorted.push_back(number);
        one.objects.push_back(object);
    }
    // All objects of that number differ from this one by less than the tolerance. 0: none has such a number. `wanted` goes before the
    // others, of these the lowest.
    int Find(Comparer_c&, int object, int wanted, const std::function<bool(int number)>& isOpen);

private:
    struct Number_s {
        Ids_t objects;
        size_t taken = 0;  // of these
        Likeness_c likeness;
        std::set<std::string> known;  // objects drawn alike are taken once, where there are many
        bool isOne = true;            // else its objects differ by more among themselves
    };
    bool Fits(Comparer_c&, Number_s&, const std::vector<Form_s>&);

    numbering::Settings_s exact;
    Comparer_c exactly;
    const MarkOf_t markOf;
    std::unordered_map<int, Number_s> numbers;
    Ids_t unsorted;
    struct Kind_s {
        Ids_t unsorted;
        std::multimap<double, int> bySpan;
    };
    std::unordered_map<std::string, Kind_s> kinds;  // by what they are: only their like need to be looked at
};

}  // namespace model
