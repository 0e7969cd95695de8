namespace Orvane.Game;

/// <summary>
/// Searches for an arena match and starts it, from the town's menu and from the result window. A search checks the fee,
/// waits for a live opponent, and takes a copy of another player's hero if there is none. The match is paid when the
/// opponent is known. All requests run on the screen, so that the search goes on when the menu is closed.
/// </summary>
/// <param name="showWaiting">Shows in the menu or window whether a search is running.</param>
/// <param name="start">Loads the stage when the match has been paid.</param>
public sealed class ArenaMatching(Action<bool> showWaiting, Action start)
{
    /// <summary>Id of the arena's stage.</summary>
    public const int StageID = 10010100;

    /// <summary>Value of a request: the player pays with odin.</summary>
    public const byte OdinFee = 0;

    /// <summary>Value of a request: the player pays with an arena key.</summary>
    public const byte KeyFee = 1;

    /// <summary>Value of a timer that is not running.</summary>
    private const float Idle = -1;

    private const float DefaultBotRange = 12;

    /// <summary>
    /// Seconds after which a request for a room is repeated. If the connection broke, the room server never replies.
    /// </summary>
    private const float MaxWaitForRoom = 12;

    /// <summary>Seconds until the search ends with a copy, because no live opponent was found.</summary>
    private float m_fArenaMatchWatingTime = Idle;

    /// <summary>Seconds until the search is repeated, because the room server has not replied.</summary>
    private float m_fSecondsToRetry = Idle;

    private byte m_btArenaPayType = KeyFee;
    private bool m_bCheckingFee;

    private bool m_bStarted;
    private Coroutine? m_vClock;
    private Coroutine? m_vCancel;

    /// <summary>The search of the current screen, or null if no match can be started there.</summary>
    public static ArenaMatching? Current =>
        Screen.OrNull() switch
        {
            KQ_SquareUI => KQ_ArenaPrepareSubCtrl.Current.OrNull()?.Matching,
            KQ_PlayUI { Mode: ArenaMode } vStage => vStage.Matching,
            _ => null,
        };

    /// <summary>True while the player waits for an opponent.</summary>
    public bool IsWaiting { get; private set; }

    /// <summary>True once a match can start. It is then being paid.</summary>
    public bool IsMatchFound { get; private set; }

    public bool IsBusy => IsWaiting || m_bCheckingFee || IsMatchFound;

    /// <summary>
    /// True if the search goes on when the player closes the menu now. False once it is being cancelled.
    /// </summary>
    public bool GoesOn
    {
        get
        {
            bool bIsBeingCancelled = m_vCancel != null && !m_vCancel.IsDone;
            return IsBusy && !bIsBeingCancelled;
        }
    }

    private static KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    private static KQ_UIBase? Screen => KQ_UIBase.a_vCurrentUI;

    /// <summary>
    /// True while another stage is being started, which is possible when the menu is closed. The match has to wait
    /// then. If the other stage starts, the search ends together with the screen.
    /// </summary>
    private static bool IsOtherStageStarting =>
        KQ_ResMGR.a_inst.a_bIsSwitching || Screen.OrNull()?.IsInputLocked == true;

    /// <summary>
    /// Returns the shop entries for a kind of payment. They contain the price of a match and the rewards for a defeat.
    /// </summary>
    public static List<KQ_ShopData> FindEntries(KQ_ShopPriceType eFee)
    {
        var vArenaEntries = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.Arena) ?? [];
        return [.. vArenaEntries.Select(vEntry => vEntry.a_vShopData).Where(vRow => vRow.a_ePriceType == eFee)];
    }

    /// <summary>
    /// Returns what a match costs, in odin or arena keys. The menu shows this price, and the service charges it.
    /// </summary>
    public static int PriceOf(KQ_ShopPriceType eFee) =>
        eFee == KQ_ShopPriceType.odin
            ? KQ_FormulaData.GetArenaPlay_OdinPrice()
            : KQ_ResourceData.GetData(KQ_ResourceType.arena_key)?.a_iCostCount ?? 0;

    /// <summary>Returns how much of a reward a defeat brings. A victory brings twice as much.</summary>
    public static int DefeatRewardOf(KQ_ShopPriceType eFee, KQ_ShopGoodsType eGoods) =>
        FindEntries(eFee).FindLast(vRow => vRow.a_eGoodsType == eGoods)?.a_iCount ?? 0;

    /// <summary>
    /// Returns whether the next match is paid with odin: if the player has chosen that, or has no arena key.
    /// </summary>
    public static bool UseOdin() =>
        Account.GetResources(KQ_ResourceType.arena_key) <= 0
        || KQ_ResMGR.a_inst.a_eArenaPremiumType != KQ_ShopPriceType.arenakey;

    /// <summary>
    /// Asks the service whether the player can pay for a match. If they can, the reply begins the search for an
    /// opponent.
    /// </summary>
    public IEnumerator CheckArenaFee(byte btFeeType)
    {
        if (IsBusy)
            yield break;

        // An outdated account has to be loaded before any payment. Ask for that now, and not when the opponent is
        // already waiting in the arena.
        if (!Account.a_bDBSync)
        {
            Account.PopupSyncAPI();
            yield break;
        }

        // The fee has to be set before the request, because the payment may follow directly on the reply.
        SetFee(btFeeType);
        m_bCheckingFee = true;
        yield return Account.DoAPI_1VS1ARENA_CHECK_FEE(Hero.a_lSerialNO, btFeeType, btTutorial: 0, onFinish: null);
        m_bCheckingFee = false;
    }

    /// <summary>Called when the service has looked for a live opponent.</summary>
    /// <param name="lTargetNo">
    /// Number of the opponent's hero, or 0 if the player has to wait for one. Negative numbers are ignored, but the
    /// service sends none.
    /// </param>
    /// <param name="iArenaSerialNo">Number of the match, or 0 without an opponent.</param>
    public void Arena_1vs1_waiting_result(long lTargetNo, int iArenaSerialNo)
    {
        // Another player's search may have found this player first. That match is then about to begin.
        if (IsMatchFound)
            return;

        // Even with an opponent, the player has to wait until there is a room for the match.
        SetWaiting(true);
        Hero.a_iArenaSerialNo = iArenaSerialNo;
        if (lTargetNo > 0)
            SendPvP(lTargetNo, iArenaSerialNo);
        else if (lTargetNo == 0)
            m_fArenaMatchWatingTime = KQ_FormulaData.GetArenaMatchWaitTime();
    }

    /// <summary>
    /// Called when the service has looked for a copy of another player's hero, because no live opponent was found.
    /// </summary>
    /// <param name="lTargetNo">
    /// Number of the hero of a live opponent who was found at the last moment, or 0. Negative numbers are ignored, but
    /// the service sends none.
    /// </param>
    /// <param name="iArenaSerialNo">Number of the match, or 0 without an opponent.</param>
    /// <param name="vCopy">The copy, which a bot plays. Null if there is none.</param>
    public void Arena_1vs1_bot_result(long lTargetNo, int iArenaSerialNo, KQ_BOT? vCopy)
    {
        Hero.a_iArenaSerialNo = iArenaSerialNo;
        if (lTargetNo > 0)
            SendPvP(lTargetNo, iArenaSerialNo);
        else if (lTargetNo == 0)
            FightCopy(vCopy);
    }

    /// <summary>Pays for a match against a copy and starts it. If there is no copy, the search ends.</summary>
    private void FightCopy(KQ_BOT? vCopy)
    {
        if (vCopy == null)
        {
            ResetArenaMatchingUI();
            Screen.OrNull()?.ShowMessage(Localization.Get("text_key_arena_mismatch"));
            return;
        }

        AddOpponentBot(vCopy);
        RunOnScreen(ArenaStagePayment());
    }

    /// <summary>
    /// Requests a room for a match against a live opponent. Without a connection, the search is repeated after a
    /// second.
    /// </summary>
    public void SendPvP(long lTargetNo, int iArenaSerialNo)
    {
        var vNetwork = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var vSession = vNetwork.GetHost(GROUP_TYPE.GAME_ROOM);

        // The service accepts the request over either connection.
        if (vSession == null || !vSession.a_bReady)
            vSession = vNetwork.GetHost(GROUP_TYPE.CHAT_CHANNEL);

        if (vSession != null && vSession.a_bReady)
        {
            vSession.SendCS_PVP_REQ(StageID, lTargetNo, iArenaSerialNo);
            m_fSecondsToRetry = MaxWaitForRoom;
        }
        else
        {
            vSession?.TryConnect();
            m_fSecondsToRetry = 1;
        }
    }

    /// <summary>Asks the service again for a live opponent.</summary>
    public void RequestArenaMatch() => RunOnScreen(Account.DoAPI_1VS1ARENA_WAITING(Hero.a_lSerialNO, onFinish: null));

    /// <summary>
    /// Called when the room server has assigned a room to the match, or has refused it. Both players are told about
    /// a room, even if only one of them has asked for it.
    /// </summary>
    public void ArenaMatchResult(CS_PVP_ACK vMSG)
    {
        // The message is too late if the player has cancelled the search, or if another match was found.
        if (IsMatchFound || !IsBusy)
            return;

        m_fArenaMatchWatingTime = Idle;
        m_fSecondsToRetry = Idle;
        bool bIsRefused = vMSG.btResult != 0;
        if (bIsRefused)
        {
            // Look for another opponent.
            RequestArenaMatch();
            return;
        }

        // Bots of an earlier fight would take part in the match.
        KQ_ResMGR.a_inst.ClearBOTs();
        Hero.a_iArenaSerialNo = vMSG.iArenaSerialNo;
        RunOnScreen(ArenaStagePayment(bLive: true));
    }

    /// <summary>Starts the match of the tutorial, which has already created the opponent.</summary>
    public void StartTutorial()
    {
        if (IsBusy)
            return;

        SetFee(KeyFee);
        Hero.a_iArenaSerialNo = 0;
        RunOnScreen(ArenaStagePayment(bTutorial: true));
    }

    /// <summary>Called when the match has been paid. Tells the service that it begins, and loads the stage.</summary>
    public void ArenaStart()
    {
        m_bStarted = true;
        if (Hero.a_iArenaSerialNo > 0)
            Account.Start(Account.DoAPI_1VS1ARENA_BEGIN(Hero.a_iArenaSerialNo));

        start();
    }

    /// <summary>Cancels the search, unless an opponent has already been found.</summary>
    public void CancelArenaMatch() => m_vCancel = RunOnScreen(Account.DoAPI_1VS1ARENA_CANCEL(onFinish: null));

    /// <summary>Ends the search.</summary>
    public void ResetArenaMatchingUI()
    {
        m_fArenaMatchWatingTime = Idle;
        m_fSecondsToRetry = Idle;
        SetWaiting(false);
    }

    /// <summary>
    /// Counts a timer down, except while another stage is being started. Returns true only in the frame in which the
    /// timer ends.
    /// </summary>
    private static bool CountDown(ref float fSeconds)
    {
        bool bIsRunning = fSeconds >= 0;
        if (!bIsRunning || IsOtherStageStarting)
            return false;

        fSeconds -= Time.Delta;
        if (fSeconds > 0)
            return false;

        fSeconds = Idle;
        return true;
    }

    private static Coroutine? RunOnScreen(IEnumerator vRoutine) => Screen.OrNull()?.Start(vRoutine);

    /// <summary>Adds the copy of a hero as the only bot of the stage, at the place for the opponent.</summary>
    private static void AddOpponentBot(KQ_BOT vCopy)
    {
        vCopy.a_eRelationType = KQ_RelationType.enemy;
        vCopy.a_fRange = DefaultBotRange;

        // The stage lists two places: one for the player and one for the opponent.
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageID);
        if (vStage?.a_vStageBotData is [_, var vPlace])
        {
            vCopy.a_vPosition = vPlace.a_vPosition;
            vCopy.a_vRotation = vPlace.a_vRotation;
            vCopy.a_eRelationType = vPlace.a_eRelation;
            vCopy.a_fRange = vPlace.a_fRange;
        }

        // Bots of an earlier fight would take part in the match.
        KQ_ResMGR.a_inst.ClearBOTs();
        KQ_ResMGR.a_inst.AddBOT(vCopy);
    }

    private void SetFee(byte btFeeType)
    {
        m_btArenaPayType = btFeeType;
        KQ_ResMGR.a_inst.a_bArenaPremiumStart = btFeeType == OdinFee;
    }

    private void SetWaiting(bool bWaiting)
    {
        IsWaiting = bWaiting;
        showWaiting(bWaiting);

        bool bClockIsRunning = m_vClock != null && !m_vClock.IsDone;
        if (bWaiting && !bClockIsRunning)
            m_vClock = RunOnScreen(ArenaWaitingQueue());
    }

    /// <summary>
    /// Counts the timers of the search. If no live opponent is found in time, requests a bot that plays the hero of
    /// another player. This timer stops while the town's menu is hidden. If the room server does not reply, repeats the
    /// search.
    /// </summary>
    private IEnumerator ArenaWaitingQueue()
    {
        while (IsWaiting)
        {
            bool bIsMenuHidden = KQ_ArenaPrepareSubCtrl.Current.OrNull() is { Owner.Active: false };
            bool bFoundNobodyInTime = !bIsMenuHidden && CountDown(ref m_fArenaMatchWatingTime);
            if (bFoundNobodyInTime)
                RunOnScreen(Account.DoAPI_1VS1ARENA_BOT(Account.a_lSerialNO, Hero.a_lSerialNO, onFinish: null));

            bool bGotNoReply = CountDown(ref m_fSecondsToRetry);
            if (bGotNoReply)
                RequestArenaMatch();

            yield return null;
        }
    }

    /// <summary>Pays for the match and starts it. If the payment fails, the search ends.</summary>
    /// <param name="bLive">Whether the opponent is a connected player.</param>
    private IEnumerator ArenaStagePayment(bool bLive = false, bool bTutorial = false)
    {
        IsMatchFound = true;
        yield return Wait.EndOfFrame;
        while (IsOtherStageStarting)
            yield return null;

        yield return Account.DoAPI_1VS1ARENA_START_PAYMENT(
            Hero.a_lSerialNO,
            m_btArenaPayType,
            Hero.a_iArenaSerialNo,
            (byte)(bTutorial ? 1 : 0)
        );
        if (m_bStarted)
            yield break;

        // The payment was refused, or the player has given up after a lost connection.
        IsMatchFound = false;
        Hero.a_iArenaSerialNo = 0;
        KQ_ResMGR.a_inst.ClearBOTs();
        ResetArenaMatchingUI();
        if (bLive)
            (Screen as KQ_SquareUI).OrNull()?.StayInChannel();
    }
}
