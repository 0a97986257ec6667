#pragma once

// Shows where definition files and the model disagree about user-defined attributes, and lets the user accept or hide that.
int diaDiagnoseAttributeDefinitions();  // 0 without a model
