-- What the scripts say to each other. Each script lives in a world of its own: it can't see the
-- variables of another one, but it can send a message.

-- From login.lua and news.lua to the screens:
-- SendMessageToUI(SHOW_..., {a text or its name, is it a warning?})
SHOW_LOGIN = 1
SHOW_NAME = 2
SHOW_CITY = 3
SHOW_STATUS = 4  -- on the screen that is there
SHOW_FAILURE = 5 -- likewise; there will be no connection

-- From screen to screen: SendMessageForUIDelay(0, SHOW_..., {}). SHOW_CITY leads back.
SHOW_CARDS = 10
SHOW_RANKING = 11
SHOW_BATTLE = 12
SHOW_SHOP = 13  -- above the city
SHOW_GUIDE = 14 -- nobody sends it: the tutorial brings her

-- From city.lua to the screens.
SHOW_FUNDS = 20   -- they have changed
SHOW_NOTICE = 21  -- {a text}
SHOW_HARVEST = 22 -- {the craft of the building, the amount}

-- From its screen to city.lua: SendMessageToCityDelay(0, ...)
GATHER = 20 -- craft

-- From cards.lua and ranking.lua to their screens, and from the list of the ranking.
SHOW_TRAINED = 30   -- card
SHOW_FORMATION = 31 -- the name of a text
SHOW_RANKS = 32     -- more of them have come
SHOW_RANKING_PAGE = 33

-- From its screen to cards.lua: SendMessageToCardDelay(0, ...)
DEPLOY = 30 -- position, card

-- From challenge.lua and battle_effects.lua to the screen of the battle.
SHOW_FIGHT = 40
SHOW_RESULT = 41 -- {is it won?}

-- From the screens to login.lua: SendMessageToLoginDelay(0, ..., {texts})
LOG_IN = 1      -- account, password
NEW_ACCOUNT = 2 -- account, password
CHOOSE_NAME = 3 -- name
GIVE_UP = 4     -- there will be no connection
LOG_OUT = 5
