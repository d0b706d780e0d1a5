/* The seeds bring their new wording, unless the casino has its own. */
delete from LANG_MESSAGES
 where LANG_ID = 11 and LANG_MSG_ID = 84 and LANG_MESSAGE = 'The ball stays in the eject: check the blower';
