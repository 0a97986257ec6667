#pragma once

// Where a secondary part ends at the main one.

#include "workshop.h"

constexpr double mostSunkBolted = 1.6;  // in the other part: a sixteenth of an inch is how exactly one types

struct Meeting_s {
    static constexpr double reach = 2000;  // how far from its end a secondary looks for the main part

    Vector_c at, back;  // on the main part; the way back along the secondary
    double gap = 0;     // from the secondary's end
};
// Throws Refused_s. What meets the main part may lie beside the axis: the web of a channel.
Meeting_s MeetingOf(Workshop_c&, int secondary, const Vector_c& besideAxis = {});
// The web of a channel may stand on a narrow flange, or at the end of an edge beam, beside which its axis passes.
Vector_c WebBesideAxis(Workshop_c&, int member);  // none: it stands there
Meeting_s MeetingWithWeb(Workshop_c&, int secondary);

// A member may end far before the main part, as where that has been moved: it is made whole up to there for as long as this lives.
class WholeMembers_c {
public:
    explicit WholeMembers_c(Workshop_c&);
    ~WholeMembers_c();
    WholeMembers_c(const WholeMembers_c&) = delete;
    WholeMembers_c& operator=(const WholeMembers_c&) = delete;

private:
    Workshop_c& shop;
    std::vector<int> fittings;
};

// Where somebody who walks along the line from the middle of the secondary to its end, and on, first meets the main part.
std::optional<Vector_c> FirstPiercing(Workshop_c&, const Vector_c& end, const Vector_c& back, double length);

// Of the face that the secondary meets. Where that is no face to lie on, or flatter than that, the axis itself.
Vector_c FaceNormal(Workshop_c&, const Meeting_s&, const Vector_c& up, double flattest = 0.5);

// By how many degrees a member is to be turned about its axis for that side to look there, or away from there
std::string DegreesTo(const Vector_c& flat, const Vector_c& side, const Vector_c& axis);
Vector_c SquareTo(const Vector_c& normal, const Vector_c& direction);

// By how many degrees the main part is to be turned for one of its walls to look that way; none: it is no square tube, or hardly turned.
std::optional<std::string> TurnedEdgeTo(Workshop_c&, const Vector_c& way);
