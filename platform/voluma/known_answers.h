#pragma once

// A building repeats its joints and cages: what is found for two bodies holds for all that lie to each other as these do. User-interface
// thread only.

#include <cstddef>
#include <map>

namespace solids {

template <typename Question, typename Answer>
class KnownAnswers_c {
public:
    template <typename Ask>
    Answer AskOnce(const Question& question, const Ask& ask) {
        if (const auto found = known.find(question); found != known.end()) return found->second;
        constexpr size_t most = 200'000;
        if (known.size() >= most) known.clear();
        return known[question] = ask();
    }

private:
    std::map<Question, Answer> known;
};

}  // namespace solids
