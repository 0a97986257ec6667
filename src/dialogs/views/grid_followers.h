#pragma once

#include <functional>
#include <string>

// Call it before lines move, and what it returns after it. That lists what the warnings have named, and what the lines have done to the
// parts, worst first, for the user to select them there, and answers the latter for the line at the bottom. Empty: nothing.
std::function<std::string()> diaWatchGridFollowers();
std::function<std::string()> diaWatchGridFollowersUnseen();  // without that list: a program has moved the lines
std::function<void()> diaWatchSelectedLines();               // the same where the user moves what is selected: it tells by itself
void diaCloseGridChanges();                                  // that list, when the changes are taken back
