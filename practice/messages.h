// The numbers of the messages that the practice servers know.
#pragma once

namespace practice {

// What the client asks or demands.
namespace ask {
enum Number {
    // the way in
    login = 324,
    registration = 141,
    players = 396,
    newPlayer = 313,
    choosePlayer = 316,
    homeLoaded = 374,
    joinTown = 357,
    ping = 0xFFFA,
    // the city
    keptData = 456,
    keepData = 457,
    mailCount = 79,
    crafts = 398,
    funds = 326,
    productions = 412,
    produce = 415,
    convertFund = 416,
    cooldowns = 511,
    // cards and their battles
    cards = 425,
    train = 479,
    formations = 444,
    arrange = 448,
    tactics = 165,
    achievements = 436,
    challenge = 446,
    // other players
    ranking = 137,
    ownRank = 133,
    briefs = 15,
    details = 20,
};
}

// What it is told. An "end" follows the lists that were asked for; the lists also come unasked, when
// something has changed.
namespace tell {
enum Number {
    loginResult = 331,
    registrationResult = 139,
    playerList = 310,
    playerMade = 325,
    playerChosen = 312,
    playerBase = 362,
    homeLoaded = 371,
    townJoined = 372,
    homeLinked = 368,
    pong = 0xFFFB,

    keptData = 458,
    dataKept = 454,
    mailCount = 82,
    mailCountEnd = 85,
    crafts = 314,
    craftsEnd = 400,
    funds = 401,
    fundsEnd = 404,
    productions = 406,
    productionsEnd = 405,
    productionResult = 413,
    productionDone = 142,
    productionsGone = 408,
    convertResult = 414,
    cooldowns = 508,
    cooldownsEnd = 505,

    cards = 431,
    cardsEnd = 426,
    trainResult = 480,
    formations = 442,
    arrangeResult = 449,
    tactics = 163,
    achievements = 434,
    achievementsEnd = 438,
    challengeResult = 447,
    battleStars = 90,

    // the records of a battle
    battleBegins = 257,
    lineUp = 264,
    turn = 259,
    actionBegins = 303,
    affair = 256,
    effects = 265,
    affairEnds = 260,
    actionEnds = 302,
    battleResult = 258,
    battleEnds = 263,

    ranking = 131,
    ownRank = 134,
    briefs = 380,
    briefsMissing = 14,
    details = 19,
    detailsMissing = 18,
};
}

}
