/*
 * Keeps parsed equations in a cache keyed by their text, so asking again for a text gives the same
 * object instead of another parse. A list holds them in order of use, a hash table points into it,
 * and the count of users in an entry decides whether a purge may delete it. Each get needs one
 * release with the same factory, and destroying the factory deletes its equations, held or not.
 * The plain functions at the end also work without a factory, by parsing and deleting directly.
 */
#include <list>
#include <utility>

#include "base/expressions/equation.h"

namespace {

class eqEquationFactory_ci : public eqEquationFactory_c {
public:
    // Clamped before the conversion to size_t, where -1 would become a huge limit.
    explicit eqEquationFactory_ci(int capacity) : capacity(std::max(capacity, 0)) {}

    eqEquation_c* GetEquation(const DString_c& text, const eqEquationInfo_c* info) override {
        auto found = byText.find(text.String());
        if (found == byText.end()) {
            auto equation = eqParse(text, info);  // tells its errors; whoever hears them may ask for the same text
            // The table is searched again here, because a nested request during the parse may have
            // added the text; then that entry is used and this equation is dropped.
            const auto [entry, isNew] = byText.try_emplace(text.String(), entries.end());
            if (isNew) entry->second = entries.insert(entries.end(), {std::move(equation), 0});
            found = entry;
        }
        // splice moves the node without invalidating iterators, so those in the table stay good.
        entries.splice(entries.begin(), entries, found->second);
        ++entries.front().users;
        return entries.front().equation.get();
    }

    bool ReleaseEquation(eqEquation_c*& equation) override {
        if (!equation) return true;
        eqEquation_c* const released = std::exchange(equation, nullptr);
        const auto found = byText.find(released->GetText().String());
        // The text may be cached while this object was made outside the cache, hence the
        // comparison of pointers.
        if (found == byText.end() || found->second->equation.get() != released) {
            delete released;
            return true;
        }
        if (found->second->users == 0) return false;
        --found->second->users;
        if (entries.size() > capacity) Purge();
        return true;
    }

private:
    struct Entry_s {
        std::unique_ptr<eqEquation_c> equation;
        int users;
    };

    void Purge() {  // half of them, the least recently used first; never one that somebody holds
        // With capacity 4, a release at 5 entries deletes up to 2.
        size_t left = entries.size() / 2;
        for (auto entry = entries.end(); left > 0 && entry != entries.begin();) {
            --entry;
            if (entry->users > 0) continue;
            // The table goes first, as the key is read from the equation that the next line
            // destroys.
            byText.erase(byText.find(entry->equation->GetText().String()));
            entry = entries.erase(entry);
            --left;
        }
    }

    size_t capacity;
    std::list<Entry_s> entries;  // the most recently used first
    std::unordered_map<std::string, std::list<Entry_s>::iterator, eqTextHash_t, std::equal_to<>> byText;
};

}  // namespace

std::unique_ptr<eqEquationFactory_c> eqCreateFactory(int capacity) { return std::make_unique<eqEquationFactory_ci>(capacity); }

eqEquationFactory_c* eq_factory_create(int capacity) { return eqCreateFactory(capacity).release(); }
int eq_factory_free(eqEquationFactory_c** factory) {
    if (!factory) return 0;
    delete std::exchange(*factory, nullptr);
    return 1;
}

eqEquation_c* eq_factory_get_equation(eqEquationFactory_c* factory, const char* text, const eqEquationInfo_c* info) {
    if (!text) return nullptr;
    return factory ? factory->GetEquation(text, info) : eq_equation_create(text, info);
}
int eq_factory_release_equation(eqEquationFactory_c* factory, eqEquation_c** equation) {
    if (!equation) return 0;
    return factory ? factory->ReleaseEquation(*equation) : eq_equation_free(equation);
}

eqEquation_c* eq_equation_create(const char* text, const eqEquationInfo_c* info) { return text ? eqParse(text, info).release() : nullptr; }
int eq_equation_free(eqEquation_c** equation) {
    if (!equation) return 0;
    delete std::exchange(*equation, nullptr);
    return 1;
}

int eq_equation_evaluate(eqEquation_c* equation, intptr_t userData, toolTypedValue_c* result) {
    if (!equation) return 0;
    toolTypedValue_c value(0.0);
    equation->Evaluate(&value, userData, false);
    if (result) *result = value;
    return 1;
}
