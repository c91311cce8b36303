// The volumes that the player has chosen, in percent. They outlive the process.
#pragma once

void setGlobalMusicVolumn(int percent); // shows at once
void setGlobalEffectVolumn(int percent);
int getGlobalMusicVolumn(); // 100 until chosen
int getGlobalEffectVolumn();
void resetSoundVolumn(); // makes the sound follow them again
