#pragma once

int ShowTopInFormFaceOf(int object);  // the face that is on top when it, or the main part of its cast unit, is cast. 1 drawn
int ShowTopInFormFaceOfSelection();
