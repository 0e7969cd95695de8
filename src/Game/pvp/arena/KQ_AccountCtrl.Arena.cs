using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Web calls of the arena. A reply is ignored if the screen or window that asked for it is closed.
public partial class KQ_AccountCtrl
{
    public const int NotEnoughOdinForArena = -18;
    public const int NotEnoughArenaKeys = -19;

    private const int HeroNotFound = -1;

    /// <summary>The result window of the current match, or null.</summary>
    private static KQ_ResultCtrl? ArenaWindow => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vResultUI.OrNull();

    private static string ThisDevice => Uri.EscapeDataString(Device.Current.Id);

    /// <summary>Whether an opponent has been found for the hero.</summary>
    private bool HasArenaMatch => GetCharacterDB()?.a_iArenaSerialNo > 0;

    /// <summary>Loads the hero's league and the arena rankings.</summary>
    public IEnumerator DoAPI_1VS1ARENA_INFO(long lAccNO, long lCharNO, Callback? onFinish) =>
        LoadThen(API_1VS1ARENA_INFO, onFinish, m_strGameDB, lAccNO, lCharNO);

    /// <summary>Checks whether the player can pay for a match, and begins to look for an opponent.</summary>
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

    /// <summary>Pays for a match whose opponent has been found.</summary>
    public IEnumerator DoAPI_1VS1ARENA_START_PAYMENT(
        long lCharNo,
        byte btPayType,
        int iArenaSerialNo,
        byte btTutorial
    ) =>
        APIUpdate(
            API_1VS1ARENA_START_PAYMENT,
            onFinish: null,
            m_strGameDB,
            ThisDevice,
            m_lSerialNO,
            lCharNo,
            btPayType,
            iArenaSerialNo,
            btTutorial
        );

    /// <summary>
    /// Tells the service that a paid match has begun. From now on, a player who leaves the match loses it.
    /// </summary>
    public IEnumerator DoAPI_1VS1ARENA_BEGIN(int iArenaSerialNo) =>
        SendWithoutWaiting(nameof(OnAPI_1VS1ARENA_BEGIN), iArenaSerialNo);

    /// <summary>Looks for a live opponent again.</summary>
    public IEnumerator DoAPI_1VS1ARENA_WAITING(long lCharNo, Callback? onFinish)
    {
        GetCharacterDB()?.a_iArenaSerialNo = 0;
        yield return LoadThen(API_1VS1ARENA_WAITING, onFinish, m_strGameDB, m_lSerialNO, lCharNo);
    }

    /// <summary>Requests a copy of another player's hero as the opponent.</summary>
    public IEnumerator DoAPI_1VS1ARENA_BOT(long lAccNo, long lCharNo, Callback? onFinish)
    {
        if (!HasArenaMatch)
            yield return LoadThen(API_1VS1ARENA_BOT, onFinish, m_strGameDB, lAccNo, lCharNo);
    }

    /// <summary>Cancels the search, unless an opponent has been found.</summary>
    public IEnumerator DoAPI_1VS1ARENA_CANCEL(Callback? onFinish)
    {
        if (!HasArenaMatch)
            yield return LoadThen(API_1VS1ARENA_CANCEL, onFinish, m_strGameDB, m_lSerialNO);
    }

    /// <summary>Asks the service who has won a match, and what it brings.</summary>
    /// <param name="btWIN">1 if the player has won in the view of this client.</param>
    public IEnumerator DoAPI_1VS1ARENA_REULT(
        long lAccNo,
        long lCharNo,
        int iArenaSerialNo,
        byte btWIN,
        Callback? onFinish
    ) => LoadThen(API_1VS1ARENA_RESULT, onFinish, m_strGameDB, lAccNo, lCharNo, iArenaSerialNo, btWIN);

    /// <summary>Pays odin to keep a winning streak in spite of a defeat.</summary>
    public IEnumerator DoAPI_1VS1ARENA_WIN_MAINTAIN(long lAccNo, int iArenaSerialNo, long lOdin) =>
        APIUpdate(API_1VS1ARENA_WIN_MAINTAIN, onFinish: null, m_strGameDB, ThisDevice, lAccNo, iArenaSerialNo, lOdin);

    public IEnumerator DoAPI_ARENA_LOAD_CHARBASE(string strGameDB, long lCharNo, Callback? onFinish) =>
        LoadThen(API_ARENA_LOAD_CHARBASE, onFinish, strGameDB, lCharNo);

    public IEnumerator DoAPI_ARENA_LOAD_CHARPOWERINFO(string strGameDB, long lCharNo, Callback? onFinish) =>
        LoadThen(API_ARENA_LOAD_CHARPOWERINFO, onFinish, strGameDB, lCharNo);

    /// <summary>Reads a ranking. Returns null if the table is missing or empty.</summary>
    public static KQ_ArenaRankITEMINFO[]? ReadRankParser(JsonNode? vTable)
    {
        if (vTable == null || vTable.Count == 0)
            return null;

        var vRecords = vTable.Select(vRow => new KQ_ArenaRankITEMINFO(
            KQ_JSONCtrl.GetINT(vRow, "Rank"),
            KQ_JSONCtrl.GetLONG(vRow, "Account No"),
            KQ_JSONCtrl.Get(vRow, "NickName", ""),
            KQ_JSONCtrl.GetLONG(vRow, "Char No"),
            KQ_JSONCtrl.GetBYTE(vRow, "GameDB"),
            KQ_JSONCtrl.GetINT(vRow, "Point"),
            KQ_JSONCtrl.GetINT(vRow, "Win"),
            KQ_JSONCtrl.GetINT(vRow, "Loss")
        ));
        return [.. vRecords];
    }

    /// <summary>
    /// Handles the replies to all loads of the arena. If the connection has failed and the player does not want to try
    /// again, they return to the town.
    /// </summary>
    public void OnAPI_ARENA_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            RetryUPDATE(ConnectError, m_eSTEP, CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.GoToTown)));
            return;
        }

        // SuppressErrors hides the message where the menu or the result window itself shows that a request has failed.
        var vReply = Reply(vRESULT, bERROR);
        switch (m_eSTEP)
        {
            case API_ARENA_LOAD_CHARBASE:
                vReply.SuppressErrors().Apply(OnAPI_ARENA_LOAD_CHARBASE);
                break;
            case API_1VS1ARENA_INFO:
                vReply.Apply(OnAPI_1VS1ARENA_INFO);
                break;
            case API_1VS1ARENA_CHECK_FEE:
                EndSearchOnRefusal(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_CHECK_FEE);
                break;
            case API_1VS1ARENA_WAITING:
                EndSearchOnRefusal(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_WAITING);
                break;
            case API_1VS1ARENA_BOT:
                EndSearchOnRefusal(vReply, vRESULT).Apply(OnAPI_1VS1ARENA_BOT);
                break;
            case API_1VS1ARENA_CANCEL:
                vReply.SuppressErrors().Apply(OnAPI_1VS1ARENA_CANCEL);
                break;
            case API_1VS1ARENA_RESULT:
                vReply.SuppressErrors().Apply(OnAPI_1VS1ARENA_RESULT);
                break;
            case API_ARENA_LOAD_CHARPOWERINFO:
                vReply.OnError(HeroNotFound, "text_key_friend_no_hero").Apply(OnAPI_ARENA_LOAD_CHARPOWERINFO);
                break;
            case API_RANK_LOAD_CHARPOWERINFO:
                vReply.OnError(HeroNotFound, "text_key_friend_no_hero").Apply(ShowProfileInRankings);
                break;
        }
    }

    /// <summary>Starts the match when it has been paid. If the payment was refused, ends the search.</summary>
    public void OnAPI_1VS1ARENA_START_PAYMENT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            RetryLOAD_UI(ConnectError, API_1VS1ARENA_START_PAYMENT);
            return;
        }

        // The search is over, but the match can still begin if the player tries the payment again.
        bool bIsRefused = GetResultCode(vRESULT) < 0;
        if (bIsRefused)
            CancelArena();

        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughArenaKeys, "text_key_ui_warning_need_key")
            .OnErrorBriefly(NotEnoughOdinForArena, "text_key_error_odin_shortage")
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.arena_try, 1);
                KQ_MissionMGR.a_inst.ProgressMission();
                ArenaMatching.Current?.ArenaStart();
            });
    }

    /// <summary>
    /// The fight does not wait for this reply. If the message is lost, a player who leaves the match does not lose it.
    /// </summary>
    [AddsCall(StepRoute.Direct, "kq_1vs1arena_begin", "TOKEN lAccNo iSerialNo")]
    public void OnAPI_1VS1ARENA_BEGIN(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
            Log.Warning("The service has not received the message that the match has begun.");
    }

    public void OnAPI_1VS1ARENA_WIN_MAINTAIN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughOdinForArena, "text_key_error_odin_shortage")
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ArenaWindow.OrNull()?.OnWinMaintainOK();
            });

    /// <summary>Ends the search for an opponent.</summary>
    public void CancelArena() => ArenaMatching.Current?.ResetArenaMatchingUI();

    /// <summary>
    /// Reads a hero from five tables that follow each other: general values, gear, skills, costumes and ancient forces.
    /// Items with unknown ids become null, and so do the lists of costumes and ancient forces if they are empty.
    /// </summary>
    internal static KQ_BOT ReadHero(JsonNode vReply, int iFirstTable)
    {
        IReadOnlyList<JsonNode> Table(int iOffset) => vReply.Rows($"table{iFirstTable + iOffset}");

        var vHead = Table(0).FirstOrDefault();
        return new KQ_BOT
        {
            m_lBotExp = KQ_JSONCtrl.GetLONG(vHead, "EXP"),
            m_eBotClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID"),
            m_eGearSet = (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHead, "Gear Set"),
            m_strGuildName = KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
            m_iGuildSymbolID = KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", KQ_GuildListBase.NoSymbol),
            m_vBotITEMs = [.. Table(1).Select(ReadFriendGear)],
            m_vBOTSKILLs = [.. Table(2).Select(ReadFriendSkill)],
            m_vBOTCOSTUMEs = Table(3).Count > 0 ? [.. Table(3).Select(ReadFriendCostume)] : null,
            m_vANCIENTs = Table(4).Count > 0 ? [.. Table(4).Select(ReadFriendSet)] : null,
        };
    }

    /// <summary>Passes the opponent that the service has found to the search.</summary>
    private static void SetOpponent(JsonNode vRow) =>
        ArenaMatching.Current?.Arena_1vs1_waiting_result(
            KQ_JSONCtrl.GetLONG(vRow, "Target No"),
            KQ_JSONCtrl.GetINT(vRow, "Serial No")
        );

    /// <summary>Adds class and experience to the heroes in the rankings.</summary>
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

    /// <summary>
    /// Adds a reaction to a reply: if the service has refused the request, the search ends and the player reads why.
    /// </summary>
    private StepReply EndSearchOnRefusal(StepReply vReply, JsonNode vRESULT)
    {
        int iCode = GetResultCode(vRESULT);
        if (iCode >= 0)
            return vReply;

        string strMessageKey = iCode switch
        {
            NotEnoughOdinForArena => "text_key_ui_warning_need_odin",
            NotEnoughArenaKeys => "text_key_ui_warning_need_key",
            _ => "text_key_error_connect_instability",
        };
        return vReply.OnError(iCode, () =>
        {
            CancelArena();
            ShowMessage(strMessageKey);
        });
    }

    /// <summary>
    /// Returns the first row of a table. If the table is empty, offers to try again and returns null.
    /// </summary>
    private JsonNode? ReadRowOrRetry(JsonNode vReply, string strTable)
    {
        var vRow = vReply.Rows(strTable).FirstOrDefault();
        if (vRow != null && vRow.Count > 0)
            return vRow;

        RetryLOAD_UI(ConnectError, m_eSTEP);
        return null;
    }

    /// <summary>Shows the hero's league, the rankings and the hero's melee points in the arena's menu.</summary>
    private void OnAPI_1VS1ARENA_INFO(JsonNode vReply)
    {
        var vMenu = KQ_ArenaPrepareSubCtrl.Current.OrNull();
        var vHero = GetCharacterDB();
        if (vMenu == null || !vMenu.Owner.Active || vHero == null)
            return;

        var vRow = ReadRowOrRetry(vReply, "table0");
        if (vRow == null)
            return;

        ReadArenaStanding(vRow, vHero);
        var vLeagueRanking = ReadRankParser(vReply["table1"]);
        var vTotalRanking = ReadRankParser(vReply["table2"]);
        vMenu.SetRankList(vLeagueRanking, vTotalRanking, KQ_JSONCtrl.GetINT(vRow, "Rank Second"));
        ReadMeleeData(vReply["table3"]?[0], vHero, vMenu);
    }

    /// <summary>Reads the hero's league, points and rewards.</summary>
    private static void ReadArenaStanding(JsonNode vRow, KQ_CharacterDB vHero)
    {
        vHero.a_eArenaleague = (KQ_ArenaLeagueType)Read("League");
        vHero.a_iArenaPoint = Read("Point");
        vHero.a_iArenaRanking = Read("Rank");
        int iStreak = Read("Win CR");
        int iLongestStreak = Read("Win MR");
        vHero.a_iArenaRecord = [Read("Win"), Read("Loss"), iStreak, iLongestStreak];
        vHero.a_eArenaRewardGrade = (KQ_ArenaRewardGradeType)Read("Reward Grade");
        vHero.a_fArenaRewardRemainTime = Read("Reward Second");

        int Read(string strKEY) => KQ_JSONCtrl.GetINT(vRow, strKEY);
    }

    /// <summary>
    /// Called when the service has confirmed that the player can pay for a match. Passes on the opponent, if the
    /// service has already found one.
    /// </summary>
    private void OnAPI_1VS1ARENA_CHECK_FEE(JsonNode vReply)
    {
        var vRow = ReadRowOrRetry(vReply, "table1");
        if (vRow == null)
            return;

        // If the player has left an earlier match, the service may only now have counted it as a defeat. That changes
        // their resources.
        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        SetOpponent(vRow);
    }

    private void OnAPI_1VS1ARENA_WAITING(JsonNode vReply)
    {
        bool bIsSearching = ArenaMatching.Current?.IsWaiting == true;
        if (HasArenaMatch || !bIsSearching)
            return;

        var vRow = ReadRowOrRetry(vReply, "table0");
        if (vRow != null)
            SetOpponent(vRow);
    }

    /// <summary>
    /// Tells the search which opponent the service has found: a copy of a hero, a live opponent who was found at the
    /// last moment, or nobody.
    /// </summary>
    private void OnAPI_1VS1ARENA_BOT(JsonNode vReply)
    {
        // The player may have cancelled the search in the meantime. Then the match must not begin.
        var vMatching = ArenaMatching.Current;
        if (HasArenaMatch || vMatching == null || !vMatching.IsWaiting)
            return;

        var vRow = ReadRowOrRetry(vReply, "table0");
        if (vRow == null)
            return;

        long lTarget = KQ_JSONCtrl.GetLONG(vRow, "Target No");
        int iSerial = KQ_JSONCtrl.GetINT(vRow, "Serial No");
        string strNickName = KQ_JSONCtrl.Get(vRow, "NickName", "");

        // Only a live opponent has a target number. For a copy, it is 0.
        bool bIsLiveOpponent = lTarget > 0;
        bool bNobodyFound = iSerial == 0 && strNickName == "";
        if (bNobodyFound)
            vMatching.Arena_1vs1_bot_result(lTargetNo: 0, iArenaSerialNo: 0, vCopy: null);
        else if (bIsLiveOpponent)
            vMatching.Arena_1vs1_bot_result(lTarget, iSerial, vCopy: null);
        else
            PassOnCopy(vMatching, vReply, lTarget, iSerial, strNickName);
    }

    /// <summary>Gives the search a copy of another player's hero as opponent.</summary>
    /// <param name="lTarget">Target number in the reply. The search ignores the copy unless this is 0.</param>
    private void PassOnCopy(ArenaMatching vMatching, JsonNode vReply, long lTarget, int iSerial, string strNickName)
    {
        bool bHasHero = ReadRowOrRetry(vReply, "table1") != null;
        if (!bHasHero)
            return;

        // No bot can be created for an unknown class. Report that nobody was found, so that the player pays nothing.
        var vCopy = ReadCopy(vReply, strNickName);
        bool bIsKnownClass = KQ_ClassData.GetClassData(vCopy.a_eBotClassType) != null;
        if (bIsKnownClass)
            vMatching.Arena_1vs1_bot_result(lTarget, iSerial, vCopy);
        else
            vMatching.Arena_1vs1_bot_result(lTarget, iArenaSerialNo: 0, vCopy: null);
    }

    /// <summary>
    /// Reads the copy of another player's hero. A copy fights with the same gear, but without what its player has
    /// gained by reinforcing and transcending it.
    /// </summary>
    private static KQ_BOT ReadCopy(JsonNode vReply, string strNickName)
    {
        var vCopy = ReadHero(vReply, iFirstTable: 1);
        vCopy.a_strBotNickName = strNickName;
        foreach (var vGear in vCopy.a_vBotITEMs!.OfType<KQ_GearItem>())
        {
            vGear.a_iReinforce = 0;
            vGear.a_iTranscendence = 0;
            vGear.UpdateSTATs();
        }

        return vCopy;
    }

    /// <summary>Ends the search, unless an opponent was found while the request was sent.</summary>
    private void OnAPI_1VS1ARENA_CANCEL(JsonNode vReply)
    {
        if (!HasArenaMatch)
            CancelArena();
    }

    /// <summary>Shows the result of a match, and then adds the rewards to the account.</summary>
    private void OnAPI_1VS1ARENA_RESULT(JsonNode vReply)
    {
        var vRow = ReadRowOrRetry(vReply, "table0");
        if (vRow == null)
            return;

        int Read(string strKEY) => KQ_JSONCtrl.GetINT(vRow, strKEY);

        ArenaWindow
            .OrNull()
            ?.ArenaResult(
                (KQ_ArenaLeagueType)Read("League"),
                iWinCount: Read("Win Count"),
                iGainPoint: Read("Gain Point"),
                iGainTotal: Read("Gain Total"),
                iPoint: Read("Point"),
                bWin: Read("Result Win") != 0
            );

        // The window adds the rewards to the account's old amounts by itself, so the account is updated only now.
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
    }

    /// <summary>Shows the profile of a hero whom the player has clicked in the arena's menu.</summary>
    private void OnAPI_ARENA_LOAD_CHARPOWERINFO(JsonNode vReply)
    {
        if (HasProfileOrRetry(vReply) && CurrentScreen is KQ_SquareUI)
            KQ_ArenaPrepareSubCtrl.Current.OrNull()?.ShowDetailInfo(ReadHero(vReply, iFirstTable: 0));
    }

    /// <summary>Shows the profile of a hero whom the player has clicked in the rankings window.</summary>
    private void ShowProfileInRankings(JsonNode vReply)
    {
        if (!HasProfileOrRetry(vReply) || CurrentScreen is not KQ_SquareUI vTown)
            return;

        if (vTown.a_vTotalRankingCTRL.OrNull() is not { } vRankings)
            return;

        // The reply does not contain the name, so the rankings have kept it since the request.
        string strName = KQ_TotalRankingItemCtrl.a_strNickName;
        var vHero = ReadHero(vReply, iFirstTable: 0);
        vTown.ShowUserInfo(vHero, strName, KQ_MenuStyle.RankingInfoClose, vRankings.Owner);
    }

    /// <summary>
    /// Returns true if the reply contains a hero and their skills. Otherwise offers to load the profile again. Not
    /// every hero has gear, so the reply may lack it.
    /// </summary>
    private bool HasProfileOrRetry(JsonNode vReply)
    {
        const string HeroTable = "table0";
        const string SkillTable = "table2";
        return ReadRowOrRetry(vReply, HeroTable) != null && ReadRowOrRetry(vReply, SkillTable) != null;
    }
}
