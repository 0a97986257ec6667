#pragma once

int cmdPerformUndo();  // the last step; rings when there is none. Refused to a client when it isn't his own. 0
int cmdRedo();
