#pragma once

// What a user is told when he opens a model, he is told once, and again when it has changed.

#include <string>

bool msgIsNewsOfModel(const char* what, const std::string& text);  // of the open one. From now on he knows it; an empty text is no news
