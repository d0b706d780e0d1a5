#pragma once

// The actions that somebody listens to, under the folders that raise them. Whoever listens to a name hears
// all that begin with it: doorOpen is any door, SAEnterError any error of a round, and SACalculateWinsExecute
// also runs for SACalculateWinsExecute2. What nobody listens to yet is just written where it is raised.
namespace Action {

#define NAME(action) constexpr char action[] = #action;
// clang-format off

// master/game/
NAME(RGSAPhase21aCreate)  // a new game, with its id
NAME(RGSAPhase21bEnter)   // its ball is fetched, maybe for the second time
NAME(RGSABetTimeStart)    // also of a game that is played again
NAME(ConfigurationRefreshRequest)

// link/client/ and station/devices/
NAME(doorOpen)            NAME(doorClose)
NAME(doorOpenBig)         NAME(doorCloseBig)
NAME(doorOpenCoupola)     NAME(doorCloseCoupola)
NAME(doorOpenDepositBox)  NAME(doorCloseDepositBox)
NAME(doorOpenLogic)       NAME(doorCloseLogic)
NAME(doorOpenSmall)       NAME(doorCloseSmall)

// station/data/
NAME(LanguageChanged)
NAME(DBParameterChanged)  // its name, a const std::string*
NAME(JackpotWon)          // the share in cents, an int64_t*
NAME(GameHistoryShow)
NAME(OnScreenSaverShow)
NAME(SystemMessage)       // a TGUIMessageData*, as those of the devices
NAME(OnShowExternalMemory)
NAME(OnUSBUpdateRequest)
NAME(RequestOpenAdminMenuWithFullAccess)

// station/game/application/
NAME(PowerUP)
NAME(PowerFailureImproperShutdown)

// station/game/round/: the states of a game, in their order
NAME(SAPrepareClientEnter)    NAME(SAPrepareClientRecoverBets)
NAME(SAGameInitEnter)         NAME(SAGameInitExit)
NAME(SARegisterInGameEnter)
NAME(SAOpenBetsCreate)        NAME(SAOpenBetsEnter)
NAME(SACloseBetsEnter)
NAME(SACalculateWinsCreate)   NAME(SACalculateWinsExecute)
NAME(SACalculateWinsExecute2) NAME(SACalculateWinsExit)
NAME(SAGUIWaitAfterGameDone)  NAME(SAWaitGUIDoneExit)
NAME(SAUnregisterFromGameExit)  // the game is over

// station/game/round/: what interrupts it; SAOn... comes again and again
NAME(SAEnterGamePaused)
NAME(SAEnterError)                               NAME(SAExitError)
NAME(SAEnterErrorGameError)                      NAME(SAExitErrorGameError)
NAME(SAEnterErrorClientRegistration)             NAME(SAExitErrorClientRegistration)
NAME(SAEnterErrorClientUnregister)               NAME(SAExitErrorClientUnregister)
NAME(SAEnterErrorGameID)                         NAME(SAExitErrorGameID)
NAME(SAEnterErrorRepairDB)                       NAME(SAExitErrorRepairDB)
NAME(SAEnterErrorRPCError)                       NAME(SAExitErrorRPCError)
NAME(SAEnterErrorOnlineSystemCommunicationError) NAME(SAExitErrorOnlineSystemCommunicationError)
NAME(SAEnterErrorCalculateWinTilt)               NAME(SAEnterErrorTransferWinTilt)
NAME(SAOnRegistrationError)                      NAME(SAOnUnregisterError)
NAME(SAOnGameIDError)                            NAME(SAOnRepairDBError)
NAME(SAOnCalculateWinTilt)                       NAME(SAOnTransferWinTilt)
NAME(SAOnOnlineSystemCommunicationError)         NAME(SAOnMoneyCollect)
NAME(SAPowerPowerSave2Enter)                     NAME(SAPowerPowerSave2Exit)
NAME(SAPowerRestartPlaystationEnter)
NAME(SAPowerRestartRouletteEnter)
NAME(SAPowerShutdownRouletteEnter)

// station/game/client/: bets
NAME(ClientAfterBet)  // they are closed and booked; the ball still runs
NAME(ClientClearBet)                  NAME(ClientClearBets)
NAME(ClientOnChipValueChange)
NAME(ClientBetsLimited)               NAME(ClientBetsLimitedMIN)        NAME(ClientBetsLimitedMAX)
NAME(ClientBetsTableMINLimited)
NAME(ClientBetsTooLate)  // or not counted for another reason: the player has his stake again
NAME(ClientBetsUnknown)  // whether they count shows with the recovery
NAME(ClientBetsDeniedNoneGiven)       NAME(ClientWrongBetTypeNoneGiven)
NAME(ClientNotEnoughCreditNoneGiven)
NAME(ClientLockOnNoneGiven)           NAME(PlayboardLockOnNoneGiven)
NAME(ForceHistoryImageInCurrentGame)
NAME(ToggleTrackMode)  // to the view of board_graphics.h

// station/game/client/: credits
NAME(OnPayIN)                     NAME(OnErrorPayIN)
NAME(OnPayOUT)                    NAME(OnErrorPayOUT)
NAME(OnAllCreditPayOUT)
NAME(PayoutBelowACoin)
NAME(OnPlayerLeft)  // the next one begins anew
NAME(DoHandpay)  // of so many credits; 0: of all
NAME(HOPER_CashoutButtonPressed)  NAME(ONLINE_CashoutButtonPressed)  // only when somebody listens
NAME(OnCashableCreditsRestored)
NAME(OnPayinEnable)               NAME(OnPayinDisable)
NAME(OnPayoutEnable)              NAME(OnPayoutDisable)
NAME(OnClientLock)                NAME(OnClientUnlock)  // the lock that has come, or was lifted
NAME(OnClientLockDisablePay)      NAME(OnClientOutOfOrderLock)
NAME(VirtualCreditSelectShow)
NAME(OnSetVirtualCreditCoefficient)
NAME(OnVirtualCreditCoefficientChanged)

// station/game/bets/
NAME(BetsPlainWin)
NAME(OnBetsStakeChange)

// station/game/counters/
NAME(CounterUpdated)  // its id
NAME(RAM_CLEAR_DETECTED)

// station/game/keys/
NAME(OnAdminKeyIn)             NAME(OnAdminKeyOut)
NAME(OnAttendantHandpayDone)   NAME(OnAttendantHandpayCanceled)
NAME(OnAttendantCancelPayout)

// station/gui/
NAME(OnGUIAfterGameDone)  // the next game may begin
NAME(requestGUICHAN_MODAL_FOCUS)  NAME(releaseGUICHAN_MODAL_FOCUS)
NAME(HideAdminMenu)
NAME(AdminMenuIsUnattended)  // it is closed next
NAME(KeyLightSet)

// station/screen/
NAME(ShowHelp)
NAME(OnTableTrackToggle)
NAME(ToggleChipsTransparent)  NAME(TogglePossibleWinsOnNumbers)
NAME(SetBetModePaint)         NAME(SetBetModeDragDrop)

// station/devices/
NAME(BillStacked)                 NAME(BillReturned)
NAME(BillWaitingUserEscrowComfirm)
NAME(BillStackerOpen)             NAME(BillStackerClosed)
NAME(BillStackerFull)             NAME(BillStackerJam)
NAME(BillAcceptorJam)
NAME(TicketAcceptedNotConfirmed)  // its number, a const char*
NAME(TicketStacked)               NAME(TicketReturned)
NAME(TicketTicketIsLow)           NAME(TicketPrinterError_PaperNotLoaded)
NAME(TicketCommunicationError)
NAME(ShowBillMessage)             NAME(ShowTicketMessage)
NAME(EEPROMNewDataReady)          NAME(EEPROMDataReadError)
NAME(EEPROMDisconnected)
NAME(SetRGBSemaphore)

// station/sas/
NAME(SAS_LinkDown)  NAME(SAS_LinkUp)
NAME(HideAFTMessage)

// station/menus/
NAME(AttendantMenuOnOpen)  NAME(AttendantMenuOnClose)
NAME(OnShowAdminMenu)
NAME(DigitalCountersShow)  NAME(DigitalCountersHide)
NAME(CountersSoftReset)

// station/setup/
NAME(Meter8ModeSaved)
NAME(UpdateMCIDConfigurationAfterDenomiChange)  // a new conversion of money to credits is committed
NAME(MonetaryConversionRewritten)               // and the table of all channels follows it

// Nothing raises these yet.
NAME(PlaySound)  // of the file whose name it brings
NAME(BonuSpinWon)
NAME(DBSrvTransactionError)
NAME(ShowAFTMessage)  NAME(ShowCoinMessage)

// clang-format on
#undef NAME

}  // namespace Action
