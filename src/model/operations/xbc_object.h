#pragma once

// Loads, bars, planes, chamfers and the like are all created by one command. Between it and the new model object stands this one: it knows
// what the user has to pick for the kind, and lets the kind's dialog hand over its applied values.

#include <memory>
#include <string>
#include <vector>

#include "corpa/objects/co_object.h"

class xbcObject_c {
public:
    // A dialog of such a kind tells how it gives its applied values to a new object, once and outside any function, in a source that
    // others call. It must leave alone what was picked. 0: it has no values, and nothing is created.
    //
    //     [[maybe_unused]] static const bool registered = xbcObject_c::RegisterDialog(DB_REBAR, REBAR_GROUP, giveGroupValues);
    using Values_t = int (*)(coCommonObject_c&);
    static bool RegisterDialog(int type, int kind, Values_t);  // kind: coCommonObject_c::GetSubType; -1 any other

    bool SetObjectType(const char* typeName);  // "CoRebar.Group", "loadm_pointload"; false: unknown or null, and there is no object
    void Renew();                              // an object without picks, for the next one to create
    bool HasObject() const { return object != nullptr; }
    coCommonObject_c* GetModelObject() const { return object.get(); }
    const std::string& GetTypeName() const { return typeName; }  // as it was set; empty without an object

    // What to pick, step by step from 0; kinds as in "model/components/component_input.h".
    int GetInputStepCount() const;
    bool GetInputTypeList(int step, int& kind, std::vector<int>& types) const;

    // The next pick. Two or three points of one step may come one by one. False: it doesn't fit.
    bool AddObjectInput(const Ids_t&, int sub = 0);
    bool AddPointInput(const std::vector<Vector_c>&);

    int CreateObject();  // with the dialog's values; 0 while a pick is missing, or refused
    Ids_t GetTargets() const;

private:
    struct Step_s;
    const Step_s* step(int i) const;
    bool accept(bool isTaken);

    std::unique_ptr<coCommonObject_c> object;
    std::string typeName;
    int next = 0;                  // the step that the next pick is for; -1 after one that didn't fit
    std::vector<Vector_c> points;  // picked for it so far
};
