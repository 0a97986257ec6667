#pragma once

// Objects of the model by what a tester knows of them. What is found is added to the selection.

#include <string>
#include <vector>

int qztSelectAllObjects(
    const char* filter);  // in place of what was selected: all that a saved selection filter lets pass. 0: no such filter
int qztApplySelectionFilter(const char* filter);

int qztSelectObjectByGuid(const std::string& guid);                 // "ID…"
int qztFindObjectsByAssemblyPosition(const std::string& position);  // how many parts have it; their assemblies are selected
int qztFindObjectsByPartPosition(const std::string& position);
int qztSelectAllComponentHandles();
std::string qztGetObjectTypeName(int type);

// By the texts of a dump. These are not selected.
std::vector<int> qztCollectObjectIds(const std::string& lines);  // lines of a dump, or of the comparison of two ("> …" is the new one)
std::vector<std::string> qztParseDumpDiff(const std::string& lines);  // what each line tells of the object's geometry
std::vector<int> qztFindObjectsByPhrase(const std::string& phrase);   // whose description holds it, in any case of letters
std::string qztDescribeObject(int id);                                // all that dumps tell of it, but for connectors and bars
