// Ready-made places for the output of scripts.
#pragma once

namespace Wrap {

void doPrintNothingForVesk(const char* text);
void doPrintVeskCommonLog(const char* text); // into the script log "VeskLog_" + process name + "_"
void doPrintVeskErrorLog(const char* text);  // there, and as a warning into the general log

}
