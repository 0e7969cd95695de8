namespace Orvane.Game;

// What the town loads at every visit, and the popups that then come one after another.
public partial class KQ_SquareUI
{
    /// <summary>By the number of stats that fall short of what the next stage recommends.</summary>
    private static readonly IReadOnlyList<string> NextStageKeys =
    [
        "text_key_ui_try_ask_next_stage_msg_001",
        "text_key_ui_try_ask_next_stage_msg_002",
        "text_key_ui_try_ask_next_stage_msg_003",
    ];

    /// <summary>The last stage after which the next has been suggested.</summary>
    public static KQ_StageData? m_vPrevMyLastStage
    {
        get => Visits.m_vPrevMyLastStage;
        set => Visits.m_vPrevMyLastStage = value;
    }

    private bool m_bGearHadItsTurn;

    /// <summary>The loads and popups of this visit are over.</summary>
    public bool HasStartedUp { get; private set; }

    protected override bool OffersGearLater => !m_bGearHadItsTurn && !HasStartedUp;

    public IEnumerator InitCallAPI(bool bNoTutorial)
    {
        var vWaitUI = BeginWaitUI();
        yield return Start(Account.DoAPI_LOAD_BUFFS(vWaitUI, null));
        yield return Start(Account.DoAPI_LOAD_BUTTON_IMG(vWaitUI, null));
        if (!Account.a_bHasCostumes)
        {
            yield return Start(
                Account.DoAPI_LOAD_COSTUME(
                    CreateEventDelegate(m_vMainChar.OrNull(), nameof(KQ_CharacterCtrl.ResetGEARs))
                )
            );
        }

        yield return Start(LoadRemoteAssets(vWaitUI, bNoTutorial));
        yield return Start(LoadChampion(vWaitUI));
        DestroyUI(vWaitUI);
        if (bNoTutorial)
            yield return Start(ProcessInitPOPUPs());

        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.count;
        HasStartedUp = true;
    }

    public IEnumerator ProcessInitPOPUPs()
    {
        yield return While(() => m_vMissionCTRL.Exists());
        if (m_bAdvertsWait)
            yield return StartWithInputLocked(Advertise(null));

        yield return While(() => m_vADScreenCTRL.Exists() || m_vMissionCTRL.Exists());
        Func<IEnumerator>[] vSteps =
        [
            CheckStageClearForAutoPlay,
            SuccessKickMessage,
            CollectWaitingRewards,
            SumUpRepeat,
            CheckCompleteLoopMission,
            OfferGear,
        ];
        foreach (var onStep in vSteps)
        {
            yield return While(() => false);
            yield return Start(onStep());
        }

        if (KQ_AccountMGR.a_inst.a_vTerritoryConfig is { a_bPlunderEndCheck: true } vWar)
        {
            vWar.a_bPlunderEndCheck = false;
            if (Plunder.IsOpen)
                ResetPlunderMGR();
        }

        var bMayAdvertise = !m_vPlunderMgrCTRL.Exists();
        yield return While(() => m_vPlunderMgrCTRL.Exists());
        yield return While(() => !m_bLobbyStarted && a_bUseNET);

        if (KQ_ResMGR.a_inst.a_eMoveToNPC != KQ_ContentsMoveNPCType.count)
        {
            MoveToNPC(KQ_ResMGR.a_inst.a_eMoveToNPC);
        }
        else if (
            !KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Adventure] && KQ_FormulaData.IsShowNextStageMsg()
        )
        {
            CheckSTAGE();
        }
        else if (
            bMayAdvertise
            && !m_bAdvertised
            && KQ_ShopMGR.a_inst.a_vTownPopup is [var vFirst, ..]
            && vFirst.a_btEnableRate > KQ_Util.Random(100)
        )
        {
            yield return Advertise(null);
        }
    }

    public IEnumerator SuccessKickMessage()
    {
        if (!KQ_ResMGR.a_inst.a_bKickState)
            yield break;

        KQ_ResMGR.a_inst.a_bKickState = false;
        var vBox = ShowMessage(Localization.Get("text_key_ui_success_kick_msg"));
        yield return While(() => vBox.Exists());
    }

    /// <summary>Suggests the next stage once, unless the character falls short of it in every way.</summary>
    public void CheckSTAGE()
    {
        if (
            GetMyLastStage() is not { a_vNext: { } vNext } vLast
            || vLast.a_iID == m_vPrevMyLastStage?.a_iID
            || KQ_CoreLevelData.GetCoreLevelData(vNext.a_iCoreLevel) is not { } vWanted
            || Account.GetCharacterDB() is not { } vHero
        )
        {
            return;
        }

        int Lacks(KQ_StatType eStat, long lWanted) => vHero.GetSTAT(eStat) < lWanted ? 1 : 0;
        var iShort =
            Lacks(KQ_StatType.AP, vWanted.a_lSearchAP)
            + Lacks(KQ_StatType.DP, vWanted.a_lSearchDP)
            + Lacks(KQ_StatType.HP, vWanted.a_lSearchHP);
        if (iShort < NextStageKeys.Count)
        {
            m_vPrevMyLastStage = vLast;
            TryStageMSG(NextStageKeys[iShort], vNext);
        }
    }

    /// <summary>It comes unasked, so nobody who only strikes on sets out.</summary>
    public void TryStageMSG(string strKEY, KQ_StageData vStage)
    {
        var onYes = CreateEventDelegate(this, nameof(TrySTAGE), vStage.a_iID);
        AskToConfirm(Localization.Format(strKEY, Localization.Get(vStage.a_strNameKey)), onYes)
            .OrNull()
            ?.Add<MisclickGuard>();
    }

    [Harmless]
    public void TrySTAGE(int iStageID)
    {
        KQ_ResMGR.a_inst.a_iCurrentStageID = iStageID;
        MoveToNPC(KQ_ContentsMoveNPCType.adventure);
    }

    private IEnumerator SumUpRepeat()
    {
        CheckContinuityExploreRsult();
        return While(() => m_vContinuityExploreResultCTRL.Exists());
    }

    private IEnumerator OfferGear()
    {
        m_bGearHadItsTurn = true;
        KQ_ShiftItemMGR.a_inst.Recall();
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
        return While(() => KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());
    }

    // Nothing comes up over a line that is being written.
    private static IEnumerator While(Func<bool> onHolds)
    {
        while (onHolds() || Ui.Current.Typing is { Text: not "" })
            yield return null;
    }
}
