#pragma once

// How command states use what was picked. They name the inputs that they need, counted from 1, and then change the model:
//
//     Picks_c picks(context);
//     const Vector_c start = picks.Point(1), end = picks.Point(2);
//     return picks.Change([&] { return cmdCreateTwinProfile(start, end); });
//
// Where one of them is missing, the context is emptied and nothing else happens.

#include <type_traits>
#include <vector>

#include "commands/acmd_context.h"
#include "commands/menu/idle_actions.h"
#include "corpa/model/model.h"
#include "corpa/store/store.h"

class Picks_c {
public:
    explicit Picks_c(acmd_context_t* context) : context(context) {}

    Vector_c Point(int input);
    std::vector<Vector_c> Points(int input);       // of a list
    int Object(int input, int* number = nullptr);  // just one; its part that was picked, such as a corner
    Ids_t Objects(int input);
    int View(int input);  // in which it was picked
    bool AreThere() const { return areThere; }

    // The change answers whether there was one. Then it is committed, which makes it one undo step and has it redrawn. Else what it did
    // halfway is taken back, and the user learns why nothing happened. 0
    template <class Change_t>
    int Change(Change_t change) {
        TryChange(change);
        return 0;
    }
    template <class Change_t>
    int TryChange(Change_t change) {  // 1 when something was changed
        return Try([&] {
            const int mark = model::store::Db().Journal().Mark();
            const bool isChanged = static_cast<bool>(change());
            End(isChanged, mark);
            return isChanged;
        });
    }
    // The same for what commits its changes itself, or changes no model.
    template <class Function_t>
    int Try(Function_t function) {
        const int told = acmdToldSoFar();
        bool isDone = false;
        if (areThere) {
            Clear();  // nothing is used twice, whatever the function sets off
            isDone = static_cast<bool>(function());
        }
        Clear();
        if (!isDone) acmdTellOfIdleCommand(told);
        return isDone;
    }
    // For what always does something. The answer of the function; 0 when it wasn't called.
    template <class Function_t>
    int Do(Function_t function) {
        int answer = 0;
        if (areThere) {
            Clear();
            if constexpr (std::is_void_v<decltype(function())>)
                function();
            else
                answer = static_cast<int>(function());
        }
        Clear();
        return answer;
    }
    void Clear() {
        if (context) acmd_context_clear(*context);
    }

private:
    static void End(bool isChanged, int mark);
    template <class T>
    T Keep(bool isFound, T value) {
        areThere = areThere && isFound;
        return value;
    }

    acmd_context_t* context;
    bool areThere = true;
};

// The objects of all inputs, in the order in which they were picked.
Ids_t acmd_context_collect_object_ids(const acmd_context_t*);
void acmd_id_array_unique(Ids_t&);  // keeps the first of equal ones
