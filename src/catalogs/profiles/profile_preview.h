#pragma once

// The editor of parametric profiles: several sketched cross sections along the part, and the variables that shape them. There is one, and
// it edits one profile at a time, which stands in the catalog meanwhile; what is not saved goes when it closes.

#include <string>

class pdbMultiCSProfileItem_i;

bool diaProfileIsCrossSectionEditOpen();
int diaProfileCrossSectionView();       // the view that shows the profile under edit, 0 none
int diaProfileCloseCrossSectionEdit();  // asks about saving. 0: nothing was open

bool diaProfileEditorOpen(const std::string& profile);       // false: no such profile, or another editor is open
pdbMultiCSProfileItem_i* diaProfileEditorGetCurrent();       // null: none
bool diaProfileEditorStore();                                // what was changed goes into the catalog and the preview
bool diaProfileEditorAddSection(const std::string& sketch);  // to the edited one, behind the others; does not store it
void diaProfileEditorHighlight(double place);                // frames the cross section there, 0 start to 1 end
