#pragma once

#include <string>

#include "corpa/records/object.h"
#include "geometry/plain.h"

struct macroInput_t;
struct macroParamList_t;

// The component that the user has chosen: how it takes its parts, and what it is.
// Input kinds: 1 one component for each secondary part, 2 one for all, 3 a detail, 4 a seam, 5 a detail without a point, 6 and 7 a macro
// that is placed by one point or two. Types: 0 none, 1 connection, 2 detail, 3 seam or plug-in, 4 macro.
int jointGetUserInputKind();
void jointSetUserInputKind(int);
int jointGetUserComponentType();
void jointSetUserComponentType(int);
bool jointIsUserConnection();
bool jointIsUserDetail();
bool jointIsUserSeam();
bool jointIsUserMacro();

// Choosing. 1; 0: there is none of that name
int jointSelectUserComponent(const char* name);
int jointSelectPluginComponent(const char* plugin);
int jointSetComponentDialogClass(int number);          // by the number that rules and catalog give it; -1 the default one
int jointCreateUserJoint(const char* name, int word);  // and the user places it at once. 0

class jointKeepChosen_c {  // whatever is chosen meanwhile, afterwards it is the component that was chosen before
public:
    jointKeepChosen_c();
    ~jointKeepChosen_c();
    jointKeepChosen_c(const jointKeepChosen_c&) = delete;
    jointKeepChosen_c& operator=(const jointKeepChosen_c&) = delete;

private:
    std::string name;
    int number;
};

// What its command asks
int jointGetComponentInputType();  // as jointGetUserInputKind
int jointGetPolygonInputKind();    // points besides: 1 two, 2 any number, 3 none
int jointGetClassRepeatCount(int number);
bool jointUserComponentHasDirectManipulation();  // handles take its input
bool jointHasDirectManipulationFeature();        // the same of one that came with the program

int macroRunPluginOrMacro(macroInput_t&, const char* name, macroParamList_t*);  // inserts the plug-in, without a name the component

// Components in the model, with the values of their dialog. 0: nothing was made or changed.
int jointCreateComponent(int main, const Ids_t& secondaries, const std::vector<Vector_c>& points);
int jointCreateComponentFromDialog(int main, const Ids_t& secondaries, const std::vector<Vector_c>& points);  // one for each secondary part
int jointCreateComponentAtPoint(int main, const Vector_c* place, const std::vector<Vector_c>& points);  // a detail; null: at its start
int jointCreateDetailAtObject(int object, const Vector_c* place);
int jointCreateDetailAtPoint(int object, int storedPoint, int number);

int jointExplodeComponents(Ids_t components);  // their objects stay; 1 when one of them was exploded
inline int jointExplodeComponentList(const Ids_t& components) { return jointExplodeComponents(components); }
int jointChangeTypeOf(const Ids_t& components, const char* type);  // number or name; null: the one chosen in the dialog
int jointChangeTypeOfSelected();                                   // of the first one; 1 when there is none
