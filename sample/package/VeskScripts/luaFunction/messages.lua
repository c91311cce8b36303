-- What the scripts say to each other. Each script lives in a world of its own: it can't see the
-- variables of another one, but it can send a message.

-- From login.lua to the screens: SendMessageToUI(SHOW_..., {the name of a text, is it a warning?})
SHOW_LOGIN = 1
SHOW_NAME = 2
SHOW_CITY = 3
SHOW_STATUS = 4 -- on the screen that is there

-- From the screens to login.lua: SendMessageToLoginDelay(0, ..., {texts})
LOG_IN = 1      -- account, password
NEW_ACCOUNT = 2 -- account, password
CHOOSE_NAME = 3 -- name
