#pragma once

bool cmdOpenModelFromCommandLine(const char* path);  // a model folder or its .db1 file
