-- The tutorial. The table "novice" has the order of its steps, and the server keeps which are finished.
TUTORIAL = 1 -- its first record

STEP_WELCOME = 1
STEP_HARVEST = 2 -- city.lua finishes it
STEP_BUILD = 27  -- the game finishes it, when a construction starts
STEP_FAREWELL = 3

MINE, MILL = 2, 3 -- the crafts that can be harvested
