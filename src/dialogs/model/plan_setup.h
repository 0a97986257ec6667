#pragma once

// What is done with the differences between an open plan and the model, and how they are shown.

#include <array>

// 0 nothing, 1 insert, 2 change, 3 delete. Flags 1, 2, 4, 8: new, changed, deleted, unchanged in the plan; 0x10, 0x20, 0x80: new, changed,
// unchanged beside the model.
int diaPlanGetAction(unsigned flags);
std::array<int, 12> diaPlanGetActionList();  // as the model library takes them
bool diaPlanReadActions(int plan);           // from its attributes; false when some are missing, which stay as they are
int diaPlanGetSetting1();
int diaPlanGetSetting2();

// Whether views show the model beside the plan.
void diaPlanApplyDisplayModel(bool isDisplayed);  // with the switch of the menu; the caller redraws

int diaPlanShowSetupDialog();  // 1
bool diaPlanSetDisplayModelField(int value);
