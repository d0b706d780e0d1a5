#pragma once

// The actions that somebody listens to, under the folders that raise them. Whoever listens to a name hears
// all that begin with it: doorOpen is any door, SAEnterError any error of a round, and SACalculateWinsExecute
// also runs for SACalculateWinsExecute2. What nobody listens to yet is just written where it is raised.
namespace Action {

#define ACTION(name) constexpr char name[] = #name;
// clang-format off

// master/game/
ACTION(RGSAPhase21aCreate)  // a new game, with its id
ACTION(ConfigurationRefreshRequest)

// link/client/ and station/devices/
ACTION(doorOpen)            ACTION(doorClose)
ACTION(doorOpenBig)         ACTION(doorCloseBig)
ACTION(doorOpenCoupola)     ACTION(doorCloseCoupola)
ACTION(doorOpenDepositBox)  ACTION(doorCloseDepositBox)
ACTION(doorOpenLogic)       ACTION(doorCloseLogic)
ACTION(doorOpenSmall)       ACTION(doorCloseSmall)

// station/data/
ACTION(LanguageChanged)
ACTION(DBParameterChanged)  // its name, a const char*
ACTION(JackpotWon)          // the share in cents, an int64_t*
ACTION(GameHistoryShow)
ACTION(OnScreenSaverShow)
ACTION(SystemMessage)       // a TGUIMessageData*, as those of the devices
ACTION(OnShowExternalMemory)
ACTION(OnUSBUpdateRequest)
ACTION(RequestOpenAdminMenuWithFullAccess)

// station/game/application/
ACTION(PowerUP)
ACTION(PowerFailureImproperShutdown)

// station/game/round/: the states of a game, in their order
ACTION(SAPrepareClientEnter)    ACTION(SAPrepareClientRecoverBets)
ACTION(SAGameInitEnter)         ACTION(SAGameInitExit)
ACTION(SARegisterInGameEnter)
ACTION(SAOpenBetsCreate)        ACTION(SAOpenBetsEnter)
ACTION(SACloseBetsEnter)
ACTION(SACalculateWinsCreate)   ACTION(SACalculateWinsExecute)
ACTION(SACalculateWinsExecute2) ACTION(SACalculateWinsExit)
ACTION(SAGUIWaitAfterGameDone)  ACTION(SAWaitGUIDoneExit)
ACTION(SAUnregisterFromGameExit)

// station/game/round/: what interrupts it; SAOn... comes again and again
ACTION(SAEnterGamePaused)
ACTION(SAEnterError)                               ACTION(SAExitError)
ACTION(SAEnterErrorGameError)                      ACTION(SAExitErrorGameError)
ACTION(SAEnterErrorClientRegistration)             ACTION(SAExitErrorClientRegistration)
ACTION(SAEnterErrorClientUnregister)               ACTION(SAExitErrorClientUnregister)
ACTION(SAEnterErrorGameID)                         ACTION(SAExitErrorGameID)
ACTION(SAEnterErrorRepairDB)                       ACTION(SAExitErrorRepairDB)
ACTION(SAEnterErrorRPCError)                       ACTION(SAExitErrorRPCError)
ACTION(SAEnterErrorOnlineSystemCommunicationError) ACTION(SAExitErrorOnlineSystemCommunicationError)
ACTION(SAEnterErrorCalculateWinTilt)               ACTION(SAEnterErrorTransferWinTilt)
ACTION(SAOnRegistrationError)                      ACTION(SAOnUnregisterError)
ACTION(SAOnGameIDError)                            ACTION(SAOnRepairDBError)
ACTION(SAOnCalculateWinTilt)                       ACTION(SAOnTransferWinTilt)
ACTION(SAOnOnlineSystemCommunicationError)         ACTION(SAOnMoneyCollect)
ACTION(SAPowerPowerSave2Enter)                     ACTION(SAPowerPowerSave2Exit)
ACTION(SAPowerRestartPlaystationEnter)
ACTION(SAPowerRestartRouletteEnter)
ACTION(SAPowerShutdownRouletteEnter)

// station/game/client/: bets
ACTION(ClientAfterBet)  // they are closed and paid
ACTION(ClientClearBet)                  ACTION(ClientClearBets)
ACTION(ClientOnChipValueChange)
ACTION(ClientBetsLimited)               ACTION(ClientBetsLimitedMIN)        ACTION(ClientBetsLimitedMAX)
ACTION(ClientBetsTableMINLimited)       ACTION(ClientBetsTooLate)
ACTION(ClientBetsDeniedNoneGiven)       ACTION(ClientWrongBetTypeNoneGiven)
ACTION(ClientNotEnoughCreditNoneGiven)
ACTION(ClientLockOnNoneGiven)           ACTION(PlayboardLockOnNoneGiven)
ACTION(ForceHistoryImageInCurrentGame)
ACTION(ToggleTrackMode)  // to the view of board_graphics.h

// station/game/client/: credits
ACTION(OnPayIN)                     ACTION(OnErrorPayIN)
ACTION(OnPayOUT)                    ACTION(OnErrorPayOUT)
ACTION(OnAllCreditPayOUT)
ACTION(DoHandpay)  // of so many credits; 0: of all
ACTION(HOPER_CashoutButtonPressed)  ACTION(ONLINE_CashoutButtonPressed)  // who listens can pay
ACTION(OnCashableCreditsRestored)
ACTION(OnPayinEnable)               ACTION(OnPayinDisable)
ACTION(OnPayoutEnable)              ACTION(OnPayoutDisable)
ACTION(OnClientLock)                ACTION(OnClientUnlock)
ACTION(OnClientLockDisablePay)      ACTION(OnClientOutOfOrderLock)
ACTION(VirtualCreditSelectShow)
ACTION(OnSetVirtualCreditCoefficient)
ACTION(OnVirtualCreditCoefficientChanged)

// station/game/bets/
ACTION(BetsPlainWin)
ACTION(OnBetsStakeChange)

// station/game/counters/
ACTION(CounterUpdated)  // its id
ACTION(RAM_CLEAR_DETECTED)

// station/game/keys/
ACTION(OnAdminKeyIn)             ACTION(OnAdminKeyOut)
ACTION(OnAttendantHandpayDone)   ACTION(OnAttendantHandpayCanceled)
ACTION(OnAttendantCancelPayout)

// station/gui/
ACTION(OnGUIAfterGameDone)  // the next game may begin
ACTION(requestGUICHAN_MODAL_FOCUS)  ACTION(releaseGUICHAN_MODAL_FOCUS)
ACTION(HideAdminMenu)
ACTION(KeyLightSet)

// station/screen/
ACTION(ShowHelp)
ACTION(OnTableTrackToggle)
ACTION(ToggleChipsTransparent)  ACTION(TogglePossibleWinsOnNumbers)
ACTION(SetBetModePaint)         ACTION(SetBetModeDragDrop)

// station/devices/
ACTION(BillStacked)                 ACTION(BillReturned)
ACTION(BillWaitingUserEscrowComfirm)
ACTION(BillStackerOpen)             ACTION(BillStackerClosed)
ACTION(BillStackerFull)             ACTION(BillStackerJam)
ACTION(BillAcceptorJam)
ACTION(TicketAcceptedNotConfirmed)  // its number, a const char*
ACTION(TicketStacked)               ACTION(TicketReturned)
ACTION(TicketTicketIsLow)           ACTION(TicketPrinterError_PaperNotLoaded)
ACTION(TicketCommunicationError)
ACTION(ShowBillMessage)             ACTION(ShowTicketMessage)
ACTION(EEPROMNewDataReady)          ACTION(EEPROMDataReadError)
ACTION(EEPROMDisconnected)
ACTION(SetRGBSemaphore)

// station/sas/
ACTION(SAS_LinkDown)  ACTION(SAS_LinkUp)
ACTION(HideAFTMessage)

// station/menus/
ACTION(AttendantMenuOnOpen)  ACTION(AttendantMenuOnClose)
ACTION(OnShowAdminMenu)
ACTION(DigitalCountersShow)  ACTION(DigitalCountersHide)
ACTION(CountersSoftReset)

// station/setup/
ACTION(Meter8ModeSaved)
ACTION(UpdateMCIDConfigurationAfterDenomiChange)  // a new conversion of money to credits is committed
ACTION(MonetaryConversionRewritten)               // and the table of all channels follows it

// Nothing raises these yet.
ACTION(PlaySound)  // of the file whose name it brings
ACTION(BonuSpinWon)
ACTION(DBSrvTransactionError)
ACTION(ShowAFTMessage)  ACTION(ShowCoinMessage)

// clang-format on
#undef ACTION

}  // namespace Action
