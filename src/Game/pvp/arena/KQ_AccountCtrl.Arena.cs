using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The arena's calls. A reply whose screen or window is gone is dropped.
public partial class KQ_AccountCtrl
{
    private int m_iArenaInfoLoads;
    private bool m_bArenaInfoOutdated;

    private const int ArenaOdinShort = -18,
        ArenaKeyShort = -19;

    private static KQ_ResultCtrl? ArenaWindow => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vResultUI.OrNull();

    private static string ThisDevice => Uri.EscapeDataString(Device.Current.Id);

    private bool HasArenaMatch => GetCharacterDB()?.a_iArenaSerialNo > 0;

    public IEnumerator DoAPI_1VS1ARENA_INFO(long lAccNO, long lCharNO, Callback? onFinish) =>
        LoadThen(API_1VS1ARENA_INFO, onFinish, m_strGameDB, lAccNO, lCharNO);

    public IEnumerator DoAPI_1VS1ARENA_CHECK_FEE(long lCharNo, byte btPayType, byte btTutorial, Callback? onFinish) =>
        LoadThen(
            API_1VS1ARENA_CHECK_FEE,
            onFinish,
            m_strGameDB,
            ThisDevice,
            m_lSerialNO,
            lCharNo,
            btPayType,
            btTutorial
        );

    public IEnumerator DoAPI_1VS1ARENA_START_PAYMENT(
        long lCharNo,
        byte btPayType,
        int iArenaSerialNo,
        byte btTutorial
    ) =>
        APIUpdate(
            API_1VS1ARENA_START_PAYMENT,
            null,
            m_strGameDB,
            ThisDevice,
            m_lSerialNO,
            lCharNo,
            btPayType,
            iArenaSerialNo,
            btTutorial
        );

    /// <summary>
    /// Tells the service that the match which has been paid for is on, so that from now on it is lost by leaving it.
    /// </summary>
    public IEnumerator DoAPI_1VS1ARENA_BEGIN(int iArenaSerialNo) =>
        SendWithoutWaiting(nameof(OnAPI_1VS1ARENA_BEGIN), iArenaSerialNo);

    public IEnumerator DoAPI_1VS1ARENA_WAITING(long lCharNo, Callback? onFinish)
    {
        GetCharacterDB()?.a_iArenaSerialNo = 0;
        yield return LoadThen(API_1VS1ARENA_WAITING, onFinish, m_strGameDB, m_lSerialNO, lCharNo);
    }

    public IEnumerator DoAPI_1VS1ARENA_BOT(long lAccNo, long lCharNo, Callback? onFinish)
    {
        if (!HasArenaMatch)
            yield return LoadThen(API_1VS1ARENA_BOT, onFinish, m_strGameDB, lAccNo, lCharNo);
    }

    public IEnumerator DoAPI_1VS1ARENA_CANCEL(Callback? onFinish)
    {
        if (!HasArenaMatch)
            yield return LoadThen(API_1VS1ARENA_CANCEL, onFinish, m_strGameDB, m_lSerialNO);
    }

    public IEnumerator DoAPI_1VS1ARENA_REULT(
        long lAccNo,
        long lCharNo,
        int iArenaSerialNo,
        byte btWIN,
        Callback? onFinish
    ) => LoadThen(API_1VS1ARENA_RESULT, onFinish, m_strGameDB, lAccNo, lCharNo, iArenaSerialNo, btWIN);

    public IEnumerator DoAPI_1VS1ARENA_WIN_MAINTAIN(long lAccNo, int iArenaSerialNo, long lOdin) =>
        APIUpdate(API_1VS1ARENA_WIN_MAINTAIN, null, m_strGameDB, ThisDevice, lAccNo, iArenaSerialNo, lOdin);

    public IEnumerator DoAPI_ARENA_LOAD_CHARBASE(string strGameDB, long lCharNo, Callback? onFinish) =>
        LoadThen(API_ARENA_LOAD_CHARBASE, onFinish, strGameDB, lCharNo);

    public IEnumerator DoAPI_ARENA_LOAD_CHARPOWERINFO(string strGameDB, long lCharNo, Callback? onFinish) =>
        LoadThen(API_ARENA_LOAD_CHARPOWERINFO, onFinish, strGameDB, lCharNo);

    public static KQ_ArenaRankITEMINFO[]? ReadRankParser(JsonNode? vTable) =>
        vTable is not { Count: > 0 }
            ? null
            :
            [
                .. vTable.Select(vRow => new KQ_ArenaRankITEMINFO(
                    KQ_JSONCtrl.GetINT(vRow, "Rank"),
                    KQ_JSONCtrl.GetLONG(vRow, "Account No"),
                    KQ_JSONCtrl.Get(vRow, "NickName", ""),
                    KQ_JSONCtrl.GetLONG(vRow, "Char No"),
                    KQ_JSONCtrl.GetBYTE(vRow, "GameDB"),
                    KQ_JSONCtrl.GetINT(vRow, "Point"),
                    KQ_JSONCtrl.GetINT(vRow, "Win"),
                    KQ_JSONCtrl.GetINT(vRow, "Loss")
                )),
            ];

    /// <summary>The handler of all the arena's loads. Who gives up on one goes back to the town.</summary>
    public void OnAPI_ARENA_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            RetryUPDATE(ConnectError, m_eSTEP, CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.GoToTown)));
            return;
        }

        var vReply = Reply(vRESULT, bERROR);
        _ = m_eSTEP switch
        {
            API_ARENA_LOAD_CHARBASE => vReply.RefuseSilently().Apply(OnAPI_ARENA_LOAD_CHARBASE),
            API_1VS1ARENA_INFO => vReply.Apply(OnAPI_1VS1ARENA_INFO),
            API_1VS1ARENA_CHECK_FEE => OrEndSearch(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_CHECK_FEE),
            API_1VS1ARENA_WAITING => OrEndSearch(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_WAITING),
            API_1VS1ARENA_BOT => OrEndSearch(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_BOT),
            API_1VS1ARENA_CANCEL => vReply
                .RefuseSilently()
                .Refuse(-1, ArenaMatching.TellTooLate)
                .Apply(OnAPI_1VS1ARENA_CANCEL),
            API_1VS1ARENA_RESULT => vReply.RefuseSilently().Apply(OnAPI_1VS1ARENA_RESULT),
            _ => vReply
                .Refuse(-1, "text_key_friend_no_hero")
                .Apply(vDetail => OnAPI_ARENA_LOAD_CHARPOWERINFO(vDetail, m_eSTEP)),
        };
    }

    public void OnAPI_1VS1ARENA_START_PAYMENT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            RetryLOAD_UI(ConnectError, API_1VS1ARENA_START_PAYMENT);
            return;
        }

        if (GetResultCode(vRESULT) < 0)
            CancelArena();

        Reply(vRESULT, bERROR)
            .Refuse(ArenaKeyShort, "text_key_ui_warning_need_key")
            .Refuse(ArenaOdinShort, "text_key_error_odin_shortage")
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.arena_try, 1);
                KQ_MissionMGR.a_inst.ProgressMission();
                ArenaMatching.Current?.ArenaStart();
            });
    }

    /// <summary>The fight does not wait for this. Without it a match that is broken off costs nothing.</summary>
    [AddsCall(StepRoute.Direct, "kq_1vs1arena_begin", "TOKEN lAccNo iSerialNo")]
    public void OnAPI_1VS1ARENA_BEGIN(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
            Log.Warning("The service has not heard that the match is on.");
    }

    public void OnAPI_1VS1ARENA_WIN_MAINTAIN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(ArenaOdinShort, "text_key_error_odin_shortage")
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ArenaWindow.OrNull()?.OnWinMaintainOK();
            });

    public void CancelArena() => ArenaMatching.Current?.ResetArenaMatchingUI();

    /// <summary>
    /// A hero from five tables in a row: himself, gear, skills, costumes and ancient sets. Unknown ids leave gaps.
    /// </summary>
    internal static KQ_BOT ReadHero(JsonNode vReply, int iFirstTable)
    {
        IReadOnlyList<JsonNode> Table(int iPlace) => vReply.Rows($"table{iFirstTable + iPlace}");
        var vHead = Table(0).FirstOrDefault();
        return new KQ_BOT
        {
            m_lBotExp = KQ_JSONCtrl.GetLONG(vHead, "EXP"),
            m_eBotClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID"),
            m_eGearSet = (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHead, "Gear Set"),
            m_strGuildName = KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
            m_iGuildSymbolID = KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", -1),
            m_vBotITEMs = [.. Table(1).Select(ReadFriendGear)],
            m_vBOTSKILLs = [.. Table(2).Select(ReadFriendSkill)],
            m_vBOTCOSTUMEs = Table(3).Count > 0 ? [.. Table(3).Select(ReadFriendCostume)] : null,
            m_vANCIENTs = Table(4).Count > 0 ? [.. Table(4).Select(ReadFriendSet)] : null,
        };
    }

    private static void HandOverOpponent(JsonNode vRow) =>
        ArenaMatching.Current?.Arena_1vs1_waiting_result(
            KQ_JSONCtrl.GetLONG(vRow, "Target No"),
            KQ_JSONCtrl.GetINT(vRow, "Serial No")
        );

    private static void OnAPI_ARENA_LOAD_CHARBASE(JsonNode vReply)
    {
        foreach (var vRow in vReply.Rows("table0"))
        {
            KQ_ArenaPrepareSubCtrl
                .Current.OrNull()
                ?.SetINFO(
                    KQ_JSONCtrl.GetLONG(vRow, "Account No"),
                    KQ_JSONCtrl.GetLONG(vRow, "Char No"),
                    KQ_JSONCtrl.GetLONG(vRow, "Exp"),
                    (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class ID")
                );
        }
    }

    private StepReply OrEndSearch(StepReply vReply, JsonNode vRESULT) =>
        GetResultCode(vRESULT) is not (< 0 and var iCode) ? vReply : vReply.Refuse(iCode, () =>
            {
                CancelArena();
                ShowMessage(
                    iCode switch
                    {
                        ArenaOdinShort => "text_key_ui_warning_need_odin",
                        ArenaKeyShort => "text_key_ui_warning_need_key",
                        _ => "text_key_error_connect_instability",
                    }
                );
            });

    /// <summary>None, with the retry box open, if the table has no row.</summary>
    private JsonNode? NeededRow(JsonNode vReply, string strTable)
    {
        if (vReply.Rows(strTable) is [{ Count: > 0 } vRow, ..])
            return vRow;

        RetryLOAD_UI(ConnectError, m_eSTEP);
        return null;
    }

    private void OnAPI_1VS1ARENA_INFO(JsonNode vReply)
    {
        if (
            KQ_ArenaPrepareSubCtrl.Current.OrNull() is not { Owner.Active: true } vMenu
            || GetCharacterDB() is not { } vHero
            || NeededRow(vReply, "table0") is not { } vRow
        )
        {
            return;
        }

        int Read(string strKEY) => KQ_JSONCtrl.GetINT(vRow, strKEY);
        vHero.a_eArenaleague = (KQ_ArenaLeagueType)Read("League");
        (vHero.a_iArenaPoint, vHero.a_iArenaRanking) = (Read("Point"), Read("Rank"));
        vHero.a_iArenaRecord = [Read("Win"), Read("Loss"), Read("Win CR"), Read("Win MR")];
        vHero.a_eArenaRewardGrade = (KQ_ArenaRewardGradeType)Read("Reward Grade");
        vHero.a_fArenaRewardRemainTime = Read("Reward Second");
        m_bArenaInfoOutdated = false;
        vMenu.Start(RenewArenaInfo(vMenu, vHero, ++m_iArenaInfoLoads, Read("Rank Second")));
        vMenu.SetRankList(ReadRankParser(vReply["table1"]), ReadRankParser(vReply["table2"]), Read("Rank Second"));
        ReadMeleeData(vReply["table3"]?[0], vHero, vMenu);
    }

    // Every hour renews the rankings, and one of them halves the points of the week, also under a menu that stands
    // open.
    private IEnumerator RenewArenaInfo(KQ_ArenaPrepareSubCtrl vMenu, KQ_CharacterDB vHero, int iLoad, int iSeconds)
    {
        var dNextHour = a_dServerSeconds + iSeconds + 1;
        while (
            iLoad == m_iArenaInfoLoads
            && ((a_dServerSeconds < dNextHour && !m_bArenaInfoOutdated) || vMenu.Matching.IsBusy)
        )
        {
            yield return null;
        }

        if (iLoad == m_iArenaInfoLoads && vMenu.Owner.Active)
            Start(DoAPI_1VS1ARENA_INFO(m_lSerialNO, vHero.a_lSerialNO, null));
    }

    private void OnAPI_1VS1ARENA_CHECK_FEE(JsonNode vReply)
    {
        if (NeededRow(vReply, "table1") is not { } vRow)
            return;

        // A match that was broken off may have been settled just now.
        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        m_bArenaInfoOutdated =
            GetCharacterDB() is { a_iArenaPoint: var iShown } && KQ_JSONCtrl.GetINT(vRow, "Point", iShown) != iShown;
        HandOverOpponent(vRow);
    }

    private void OnAPI_1VS1ARENA_WAITING(JsonNode vReply)
    {
        if (!HasArenaMatch && ArenaMatching.Current is { IsWaiting: true } && NeededRow(vReply, "table0") is { } vRow)
            HandOverOpponent(vRow);
    }

    private void OnAPI_1VS1ARENA_BOT(JsonNode vReply)
    {
        // A search that was cancelled while this call waited for its turn must cost nothing.
        if (
            HasArenaMatch
            || ArenaMatching.Current is not { IsWaiting: true } vMatching
            || NeededRow(vReply, "table0") is not { } vRow
        )
        {
            return;
        }

        var (lTarget, iSerial) = (KQ_JSONCtrl.GetLONG(vRow, "Target No"), KQ_JSONCtrl.GetINT(vRow, "Serial No"));
        var strNickName = KQ_JSONCtrl.Get(vRow, "NickName", "");
        if (iSerial == 0 && strNickName == "")
        {
            vMatching.Arena_1vs1_bot_result(0, 0, null);
        }
        else if (lTarget > 0)
        {
            vMatching.Arena_1vs1_bot_result(lTarget, iSerial, null);
        }
        else if (NeededRow(vReply, "table1") != null)
        {
            var vCopy = ReadHero(vReply, 1);
            vCopy.a_strBotNickName = strNickName;
            foreach (var vGear in vCopy.a_vBotITEMs!.OfType<KQ_GearItem>())
            {
                (vGear.a_iReinforce, vGear.a_iTranscendence) = (0, 0);
                vGear.UpdateSTATs();
            }

            // A copy of an unknown class could not be made, and its match would be paid for an empty ring.
            var bKnown = KQ_ClassData.GetClassData(vCopy.a_eBotClassType) != null;
            vMatching.Arena_1vs1_bot_result(lTarget, bKnown ? iSerial : 0, bKnown ? vCopy : null);
        }
    }

    private void OnAPI_1VS1ARENA_CANCEL(JsonNode vReply)
    {
        if (!HasArenaMatch)
            CancelArena();
        else
            ArenaMatching.TellTooLate();
    }

    private void OnAPI_1VS1ARENA_RESULT(JsonNode vReply)
    {
        if (NeededRow(vReply, "table0") is not { } vRow)
            return;

        int Read(string strKEY) => KQ_JSONCtrl.GetINT(vRow, strKEY);

        // The window adds the rewards to what the account had before.
        ArenaWindow
            .OrNull()
            ?.ArenaResult(
                (KQ_ArenaLeagueType)Read("League"),
                Read("Win Count"),
                Read("Gain Point"),
                Read("Gain Total"),
                Read("Point"),
                Read("Result Win") != 0
            );
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
    }

    private void OnAPI_ARENA_LOAD_CHARPOWERINFO(JsonNode vReply, STEP eSTEP)
    {
        if (
            NeededRow(vReply, "table0") == null
            || NeededRow(vReply, "table2") == null
            || CurrentScreen is not KQ_SquareUI vTown
        )
        {
            return;
        }

        var vWho = ReadHero(vReply, 0);
        if (eSTEP == API_ARENA_LOAD_CHARPOWERINFO)
        {
            KQ_ArenaPrepareSubCtrl.Current.OrNull()?.ShowDetailInfo(vWho);
        }
        else if (vTown.a_vTotalRankingCTRL.OrNull() is { } vRanking)
        {
            vTown.ShowUserInfo(
                vWho,
                KQ_TotalRankingItemCtrl.a_strNickName,
                KQ_MenuStyle.RankingInfoClose,
                vRanking.Owner
            );
        }
    }
}
