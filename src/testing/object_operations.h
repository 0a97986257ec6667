#pragma once

// What tests do with given objects, and ask of them. Each change is a step of undo. 0: nothing was done.

#include <span>
#include <string>
#include <vector>

#include "corpa/store/record.h"
#include "geometry/plain.h"

bool qztAreThere(std::span<const int> ids);       // false: the model has not all of them, which is told
void qztSelectObjects(std::span<const int> ids);  // in place of what was selected

int qztAutoConnect(std::span<const int> ids);                           // 1 when connections were made
int qztClashCheck(std::span<const int> ids);                            // none: of what is selected. 1 it has run, 2 it could not
int qztCopy(int copies, const Vector_c& by, std::span<const int> ids);  // by the dialog, as a user does it
int qztMove(const Vector_c& by, std::span<const int> ids);

int qztGetObjectType(int id);        // 0 none, 1 part, 2 column, 3 connection, 4 another object
int qztGetConnectionStatus(int id);  // 0 no connection, 1 good, 2 warning, 3 error
std::vector<int> qztGetConnectionChildren(int id);
std::vector<int> qztGetSelectedObjects();  // an object for each of its selected pieces

// An attribute of a component, which is made anew. A value of another kind than the attribute's is refused.
int qztSetObjectParameter(int id, const std::string& name, const model::store::Value_t& value);
int qztSetJointParameterDefault(int id, const std::string& name);
