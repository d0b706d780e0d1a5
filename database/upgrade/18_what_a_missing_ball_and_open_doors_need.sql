/* The seeds bring their new wording, unless the casino has its own. */
delete from LANG_MESSAGES
 where LANG_ID = 11 and ((LANG_MSG_ID = 61 and LANG_MESSAGE = 'No ball')
                         or (LANG_MSG_ID = 121 and LANG_MESSAGE = 'Money collect'));
