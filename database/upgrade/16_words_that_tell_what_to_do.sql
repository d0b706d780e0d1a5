/* The seeds bring their new wording, unless the casino has its own. */
delete from LANG_MESSAGES
 where LANG_ID = 11 and ((LANG_MSG_ID = 222 and LANG_MESSAGE = 'Wrong bet type')
                         or (LANG_MSG_ID = 781 and LANG_MESSAGE = 'Registration')
                         or (LANG_MSG_ID = 782 and LANG_MESSAGE = 'Unregistration')
                         or (LANG_MSG_ID = 783 and LANG_MESSAGE = 'Game id')
                         or (LANG_MSG_ID between 82 and 88 and LANG_MESSAGE = 'Ball error'));
