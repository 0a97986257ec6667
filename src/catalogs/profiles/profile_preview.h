#pragma once

bool diaProfileIsCrossSectionEditOpen();
int diaProfileCrossSectionView();       // the view that shows the profile under edit, 0 none
int diaProfileCloseCrossSectionEdit();  // asks about saving
