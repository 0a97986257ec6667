#pragma once

// Timber, stone and the like stand in a model beside its steel. What ships joins steel alone, and its workshop cuts nothing else.

namespace model::objects {

bool IsOfOtherMaterial(int part);  // neither steel nor concrete, by the type of its grade in the catalog
bool JoinsOtherMaterial(int connection);
void NoteOtherMaterial(int connection);  // before it runs, for its program to refuse

}  // namespace model::objects
