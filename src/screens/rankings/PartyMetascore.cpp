#include "screens/rankings/PartyMetascore.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"

int32_t PartyMetascore() {
    const VillageControllerClient& village = *VillageSessionClient::Current()->VillageController;
    return MetascoreOf(village, village.Arsenal().DrakkarCharacters().Values());
}
