#pragma once

bool diaGetDirectModificationSwitch();
void diaSetDirectModificationSwitch(bool);
