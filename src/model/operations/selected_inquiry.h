#pragma once

// What the user wants to know of the selected objects.

void InquireSelectedObject();
void InquireSelectedAssembly();
void InquireSelectedPartWelds(const char* parameter);  // "ALL": of all parts that they join
void InquireCentreOfGravity();
