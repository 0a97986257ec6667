#pragma once

// Objects of the model by what a tester knows of them; they are selected.

#include <string>
#include <vector>

int qztSelectObjectByGuid(const std::string& guid);  // "ID…"
int qztFindObjectsByAssemblyPosition(const std::string& position);
int qztFindObjectsByPartPosition(const std::string& position);
std::vector<int> qztCollectObjectIds(const std::string& phrase);  // these are not selected
int qztSelectAllComponentHandles();
std::string qztGetObjectTypeName(int type);
