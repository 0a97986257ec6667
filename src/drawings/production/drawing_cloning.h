#pragma once

// New drawings after the pattern of one that is there, the template. It may stand in another model.

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "plana/callbacks.h"
#include "plana/creation.h"
#include "plana/marks.h"

class DrawingCloningFeedback_c final : public DrawingCloningFeedback_i {  // the cancel dialog
public:
    void ShowMessage(const std::string& key) override;
    void Begin() override;
    void End() override;
    bool IsCancelled() override;
    bool SetProgress(int percent) override;
};

// The template by its name, in the model of a folder or, when that is empty, in the open one. For these objects, or without a list for the
// selected ones. False: there is no such drawing, and the user was told. made: how many drawings.
bool CloneTemplateDrawing(const std::string& modelFolder, const std::string& drawing, const Ids_t* objects, int kind, DrawingCloningOptions,
                          int& made);
// As scripts name it: a folder without a path stands beside the open model, and "[P1]" is a drawing of the kind.
bool CloneFromWizardTemplate(std::string& modelFolder, std::string& drawing, int kind, const DrawingCloningOptions&, int& made);

bool CopyDrawingToNewSheet(int drawing);

// A clone is made anew from its pattern.
struct grClonePattern_t {
    int drawing = 0;            // in its model
    std::string mark, folder;   // of another model
    bool isOtherSheet = false;  // of the same object
};
bool gr_get_clone_pattern(int drawing, grClonePattern_t&);  // false: it is no clone, or the pattern is gone
int gr_clone_again(int drawing, const grClonePattern_t&);   // the drawing, 0: it stays as it was
void grNumberAfterCloning(DrawingCloner_i&);                // when its objects ask for it

// After numbering: new marks get clones of the drawings that their objects had before. Answers how many, and leaves the other marks.
int gr_automatic_clone_update(std::vector<drawings::drNewMark_s>&);
int gr_clone_drawing(int source, int target);  // the drawing that was made, 0: none
