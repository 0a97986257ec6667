#pragma once

int ShowTopInFormFaceOf(int part);  // the face that is on top when it is cast
int ShowTopInFormFaceOfSelection();
