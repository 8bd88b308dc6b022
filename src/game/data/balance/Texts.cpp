/*
 * Maps the chat censor patterns and the texts of each language to their tables in game_settings,
 * one record per row, keyed by os_id and l_language.
 */
#include "game/data/balance/Texts.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(ObsceneCensorDesc, Table("game_settings.obscene_censor", "DeleteAll, Insert, SelectAll"),
         Column(ID, "os_id Integer key"), Column(Letters, "os_letters Text"), Column(Pretext, "os_pretext Text"),
         Column(BadWords, "os_bad_words Text"), Column(Exceptions, "os_exceptions Text"))

DESCRIBE(LocalizationDesc, Table("game_settings.localization", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(Language, "l_language Text key"), Column(Data, "l_data Text"))

}
