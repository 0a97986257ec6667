#pragma once

// Bolts of connections are put in where their parts are assembled: those within one assembly in the workshop, all others on site. What the
// user orders or chooses stays.

namespace model::objects {

void NoteNewBolts(int component);
void NoteRegrouped(int part);  // it belongs to another assembly
bool HasUnplacedBolts();
void ForgetUnplacedBolts();  // of a model that is gone
void PlaceBolts();           // to be called when all connections are made

bool IsPlaceOrdered(int connector);  // whether the user has chosen where these bolts or this weld are made; also all that are by hand
bool IsWeldOrdered(int component, int weld);  // the same of one that a component is about to build, in the place of that one or of none

}  // namespace model::objects
