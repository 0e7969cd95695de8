namespace Orvane.Game;

/// <summary>
/// The way into a match, from the town's menu and from the result window alike: fee check, the wait for a live
/// opponent, else a copy, and the payment. Its calls run on the screen, so that hiding a menu ends none of them.
/// </summary>
/// <param name="showWaiting">Switches the owner's display between waiting and ready.</param>
/// <param name="start">Loads the stage.</param>
public sealed class ArenaMatching(Action<bool> showWaiting, Action start)
{
    public const int StageID = 10010100;
    public const byte OdinFee = 0,
        KeyFee = 1;

    private const float Idle = -1;
    private const float UsualRange = 12;

    // A request whose connection broke is never answered.
    private const float LongestWaitForRoom = 12;

    private float m_fArenaMatchWatingTime = Idle;
    private float m_fAnswerTime = Idle;
    private byte m_btArenaPayType = KeyFee;
    private bool m_bChecking,
        m_bPaying,
        m_bStarted;
    private Coroutine? m_vClock,
        m_vCancel;

    /// <summary>That of the screen which is shown; none where no match can be looked for.</summary>
    public static ArenaMatching? Current =>
        Screen.OrNull() switch
        {
            KQ_SquareUI => KQ_ArenaPrepareSubCtrl.Current.OrNull()?.Matching,
            KQ_PlayUI { Mode: ArenaMode } vStage => vStage.Matching,
            _ => null,
        };

    public bool IsWaiting { get; private set; }

    public bool IsBusy => IsWaiting || m_bChecking || m_bPaying;

    /// <summary>Whether a match may come of it though the player leaves the menu now.</summary>
    public bool GoesOn => IsBusy && m_vCancel is not { IsDone: false };

    private static KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    private static KQ_UIBase? Screen => KQ_UIBase.a_vCurrentUI;

    // Behind the closed menu. If it takes the player away, the search ends with the screen.
    private static bool IsOtherStartUnderWay =>
        KQ_ResMGR.a_inst.a_bIsSwitching || Screen.OrNull()?.IsInputLocked == true;

    /// <summary>The shop's rows of what a match so paid costs, and what a defeat in it brings.</summary>
    public static List<KQ_ShopData> Terms(KQ_ShopPriceType eFee) =>
        [
            .. (KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.Arena) ?? [])
                .Select(vEntry => vEntry.a_vShopData)
                .Where(vRow => vRow.a_ePriceType == eFee),
        ];

    public static int RewardOf(KQ_ShopPriceType eFee, KQ_ShopGoodsType eGoods) =>
        Terms(eFee).FindLast(vRow => vRow.a_eGoodsType == eGoods)?.a_iCount ?? 0;

    /// <summary>A match that has been found can't be called off.</summary>
    public static void TellTooLate() => Screen.OrNull()?.ShowBriefMessage(Localization.Get("text_key_arena_too_late"));

    public static bool UseOdin() =>
        Account.GetResources(KQ_ResourceType.arena_key) <= 0
        || KQ_ResMGR.a_inst.a_eArenaPremiumType != KQ_ShopPriceType.arenakey;

    public IEnumerator CheckArenaFee(byte btFeeType)
    {
        if (IsBusy)
            yield break;

        // It would hold up the payment, when the opponent is in the ring already.
        if (!Account.a_bDBSync)
        {
            Account.PopupSyncAPI();
            yield break;
        }

        // Before the call: its answer may lead straight to the payment.
        TakeFee(btFeeType);
        m_bChecking = true;
        yield return Account.DoAPI_1VS1ARENA_CHECK_FEE(Hero.a_lSerialNO, btFeeType, 0, null);
        m_bChecking = false;
    }

    public void Arena_1vs1_waiting_result(long lTargetNo, int iArenaSerialNo)
    {
        // The room's answer can overtake the service's.
        if (m_bPaying)
            return;

        ShowWaiting(true);
        Hero.a_iArenaSerialNo = iArenaSerialNo;
        if (lTargetNo > 0)
            SendPvP(lTargetNo, iArenaSerialNo);
        else if (lTargetNo == 0)
            m_fArenaMatchWatingTime = KQ_FormulaData.GetArenaMatchWaitTime();
    }

    /// <param name="vCopy">None for a live opponent, and when there is nobody.</param>
    public void Arena_1vs1_bot_result(long lTargetNo, int iArenaSerialNo, KQ_BOT? vCopy)
    {
        Hero.a_iArenaSerialNo = iArenaSerialNo;
        if (lTargetNo > 0)
        {
            SendPvP(lTargetNo, iArenaSerialNo);
        }
        else if (lTargetNo == 0 && vCopy == null)
        {
            ResetArenaMatchingUI();
            Screen.OrNull()?.ShowMessage(Localization.Get("text_key_arena_mismatch"));
        }
        else if (lTargetNo == 0)
        {
            Place(vCopy!);
            Run(ArenaStagePayment());
        }
    }

    public void SendPvP(long lTargetNo, int iArenaSerialNo)
    {
        var vNetwork = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var vRoom = vNetwork.GetHost(GROUP_TYPE.GAME_ROOM);
        var vSession = vRoom is { a_bReady: true } ? vRoom : vNetwork.GetHost(GROUP_TYPE.CHAT_CHANNEL);
        if (vSession is { a_bReady: true })
        {
            vSession.SendCS_PVP_REQ(StageID, lTargetNo, iArenaSerialNo);
            m_fAnswerTime = LongestWaitForRoom;
        }
        else
        {
            vSession?.TryConnect();
            m_fAnswerTime = 1;
        }
    }

    public void RequestArenaMatch() => Run(Account.DoAPI_1VS1ARENA_WAITING(Hero.a_lSerialNO, null));

    /// <summary>The one who has waited gets this answer without having asked.</summary>
    public void ArenaMatchResult(CS_PVP_ACK vMSG)
    {
        if (m_bPaying || !IsBusy)
            return;

        m_fArenaMatchWatingTime = m_fAnswerTime = Idle;
        if (vMSG.btResult != 0)
        {
            RequestArenaMatch();
            return;
        }

        // With the bots of an earlier fight the stage would be played against them.
        KQ_ResMGR.a_inst.ClearBOTs();
        Hero.a_iArenaSerialNo = vMSG.iArenaSerialNo;
        Run(ArenaStagePayment(bLive: true));
    }

    /// <summary>The tutorial has placed its opponent itself.</summary>
    public void StartTutorial()
    {
        if (IsBusy)
            return;

        TakeFee(KeyFee);
        Hero.a_iArenaSerialNo = 0;
        Run(ArenaStagePayment(bTutorial: true));
    }

    public void ArenaStart()
    {
        m_bStarted = true;
        if (Hero.a_iArenaSerialNo > 0)
            Account.Start(Account.DoAPI_1VS1ARENA_BEGIN(Hero.a_iArenaSerialNo));
        start();
    }

    public void CancelArenaMatch()
    {
        if (Hero.a_iArenaSerialNo > 0)
            TellTooLate();
        else
            m_vCancel = Run(Account.DoAPI_1VS1ARENA_CANCEL(null));
    }

    public void ResetArenaMatchingUI()
    {
        m_fArenaMatchWatingTime = m_fAnswerTime = Idle;
        ShowWaiting(false);
    }

    private static bool RunsOut(ref float fSeconds)
    {
        if (fSeconds < 0 || (fSeconds -= Time.Delta) > 0)
            return false;

        fSeconds = Idle;
        return true;
    }

    private static Coroutine? Run(IEnumerator vRoutine) => Screen.OrNull()?.Start(vRoutine);

    private static void Place(KQ_BOT vCopy)
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageID);
        var vPlace = vStage?.a_vStageBotData is [_, var vSecond] ? vSecond : null;
        KQ_ResMGR.a_inst.ClearBOTs();
        KQ_ResMGR.a_inst.AddBOT(
            vCopy.a_vBotITEMs,
            vCopy.a_vBOTSKILLs,
            vCopy.a_vBOTCOSTUMEs,
            vCopy.a_vANCIENTs,
            vCopy.a_lBotExp,
            vCopy.a_eGearSet,
            vCopy.a_eBotClassType,
            vCopy.a_strBotNickName,
            vPlace?.a_vPosition ?? default,
            vPlace?.a_vRotation ?? default,
            vPlace?.a_eRelation ?? KQ_RelationType.enemy,
            vPlace?.a_fRange ?? UsualRange,
            vCopy.a_strGuildName,
            vCopy.a_iGuildSymbolID
        );
    }

    private void TakeFee(byte btFeeType) =>
        (m_btArenaPayType, KQ_ResMGR.a_inst.a_bArenaPremiumStart) = (btFeeType, btFeeType == OdinFee);

    private void ShowWaiting(bool bWaiting)
    {
        showWaiting(IsWaiting = bWaiting);
        if (bWaiting && m_vClock is not { IsDone: false })
            m_vClock = Run(ArenaWaitingQueue());
    }

    /// <summary>On the screen, so that it goes on behind a closed menu. The copy is asked for once a wait.</summary>
    private IEnumerator ArenaWaitingQueue()
    {
        while (IsWaiting)
        {
            if (!IsOtherStartUnderWay && RunsOut(ref m_fArenaMatchWatingTime))
                Run(Account.DoAPI_1VS1ARENA_BOT(Account.a_lSerialNO, Hero.a_lSerialNO, null));
            if (!IsOtherStartUnderWay && RunsOut(ref m_fAnswerTime))
                RequestArenaMatch();
            yield return null;
        }
    }

    private IEnumerator ArenaStagePayment(bool bLive = false, bool bTutorial = false)
    {
        m_bPaying = true;
        yield return Wait.EndOfFrame;
        while (IsOtherStartUnderWay)
            yield return null;

        yield return Account.DoAPI_1VS1ARENA_START_PAYMENT(
            Hero.a_lSerialNO,
            m_btArenaPayType,
            Hero.a_iArenaSerialNo,
            (byte)(bTutorial ? 1 : 0)
        );
        if (m_bStarted)
            yield break;

        // Refused or ignored.
        (m_bPaying, Hero.a_iArenaSerialNo) = (false, 0);
        KQ_ResMGR.a_inst.ClearBOTs();
        ResetArenaMatchingUI();
        if (bLive)
            (Screen as KQ_SquareUI).OrNull()?.StayInChannel();
    }
}
