/* The description of before told of a way to take bills that is gone. A station brings its text only with a new
   parameter. */
update CONFIGURATION_TEXT
   set DESCRIPTION = 'Does a bill give credit that the ccTalk acceptor has stacked without holding it in escrow '
                     || 'first? 1 true, 0 false. Use STR value.'
 where ATTR_NAME = 'BILL_CCTALK_ALLOW_FAST_ACCEPTANCE'
   and DESCRIPTION = 'Ali dovolimo hitri sprejem bankovcev za ccTalk bill acceptor. 1 true, 0 false. Use STR value.';
