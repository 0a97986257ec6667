#pragma once

void ucmdSetImperialInput(bool isImperial);  // what component dialogs take typed lengths for
