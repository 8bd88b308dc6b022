/*
 * Passes the village and the characters from its arsenal's DrakkarCharacters to MetascoreOf,
 * computing the result anew on each call.
 */
#include "screens/rankings/PartyMetascore.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"

int32_t PartyMetascore() {
    const VillageControllerClient& village = Village();
    return MetascoreOf(village, village.Arsenal().DrakkarCharacters().Values());
}
