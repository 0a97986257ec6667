#pragma once

// Prints and DXF files in the model's folder go to the workshop as NC files do: only valid ones stay there, see base/tools/former_files.h.

#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

class plotFormerPrint_c {  // what stands where a drawing is about to be written
public:
    plotFormerPrint_c(const std::string& path, const std::string& nameKey);  // that of an assembly makes way for the part of its mark
    void KeepIfOther() const;  // once it is written. The same drawing printed on another day is no other one.

private:
    const std::string path;
    std::optional<std::string> before;
};

// Another drawing of the same name stands there. One that has another name by now makes way, and so does one whose name was typed.
bool plotIsOfAnother(const std::string& path, const std::string& nameKey);

void plotTellDrawing(const std::string& dxf, const std::string& nameKey);  // in a comment, as a PDF does in its title

struct plotWritten_s {   // by a run
    std::string folder;  // of the last file
    std::vector<std::string> former;
    std::set<std::pair<std::string, std::string>> drawings;  // their keys, and the extensions of their files
    std::set<std::string> leftThere{};                       // outside the model's folder: the user may have given them to somebody

    // Files of its other revisions go, those of sheets that it no longer has, and older ones in other formats.
    void Add(int drawing, const std::string& nameKey, const std::string& path, int sheets = 1);
    std::string Text();  // where the drawings are, and which files had to go: also those of drawings with nothing left to show
};

// Warns of those that were issued and have changed since without a new revision: nobody could tell the sheets apart.
void plotWarnOfSameRevision(const std::vector<int>& drawings);

// Prints that show drawings under keys which others have now. Answers what the user reads about it; empty: there are none.
std::string plotPutAside(const std::string& folder, const std::set<std::string>& nameKeys);
