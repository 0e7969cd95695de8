namespace Orvane.Game;

// What the town loads when the player arrives, and the popups that then open one after the other.
public partial class KQ_SquareUI
{
    // Questions whether to play the next stage. The index is the number of the hero's stats that are below the
    // recommended values.
    private static readonly IReadOnlyList<string> NextStageKeys =
    [
        "text_key_ui_try_ask_next_stage_msg_001",
        "text_key_ui_try_ask_next_stage_msg_002",
        "text_key_ui_try_ask_next_stage_msg_003",
    ];

    // The destination of players who are not on the way to anybody in the town.
    private const KQ_ContentsMoveNPCType Nobody = KQ_ContentsMoveNPCType.count;

    /// <summary>The last cleared stage for which the next one has been suggested.</summary>
    public static KQ_StageData? m_vPrevMyLastStage
    {
        get => Visits.m_vPrevMyLastStage;
        set => Visits.m_vPrevMyLastStage = value;
    }

    // True after this visit's offer to equip better items.
    private bool m_bHasOfferedGear;

    /// <summary>True after everything has been loaded and all popups were shown.</summary>
    public bool HasStartedUp { get; private set; }

    protected override bool OffersGearLater =>
        base.OffersGearLater || IsWalking || (!m_bHasOfferedGear && !HasStartedUp);

    /// <summary>Loads what the town needs, and then opens the popups for the player's arrival.</summary>
    /// <param name="bNoTutorial">False while a tutorial is running. Popups would disturb it.</param>
    public IEnumerator InitCallAPI(bool bNoTutorial)
    {
        var vWaitUI = BeginWaitUI();
        yield return Start(Account.DoAPI_LOAD_BUFFS(vWaitUI, onFinish: null));
        yield return Start(Account.DoAPI_LOAD_BUTTON_IMG(vWaitUI, onFinish: null));
        if (!Account.a_bHasCostumes)
        {
            var onLoaded = CreateEventDelegate(m_vMainChar.OrNull(), nameof(KQ_CharacterCtrl.ResetGEARs));
            yield return Start(Account.DoAPI_LOAD_COSTUME(onLoaded));
        }

        yield return Start(LoadRemoteAssets(vWaitUI, bNoTutorial));
        yield return Start(LoadChampion(vWaitUI));
        DestroyUI(vWaitUI);
        if (bNoTutorial)
            yield return Start(ProcessInitPOPUPs());

        // If the player was on the way to somebody, the last step has led them there.
        KQ_ResMGR.a_inst.a_eMoveToNPC = Nobody;
        HasStartedUp = true;
    }

    /// <summary>
    /// Opens the popups for the player's arrival, each after the previous one was closed. After the last one, the
    /// character walks on to where the player wanted to go, or the next stage is suggested.
    /// </summary>
    public IEnumerator ProcessInitPOPUPs()
    {
        yield return WaitWhile(() => m_vADScreenCTRL.Exists() || m_vMissionCTRL.Exists());

        Func<IEnumerator>[] vSteps =
        [
            CheckStageClearForAutoPlay, // Says that the AI can play from now on.
            SuccessKickMessage, // Says that others have voted the player out of the battlefield.
            CollectWaitingRewards,
            ShowRepeatResult,
            CheckCompleteLoopMission, // Offers to open the achievements if one has a reward.
            OfferFoundGear,
        ];
        foreach (var onStep in vSteps)
        {
            yield return WaitUntilNotTyping();
            yield return Start(onStep());
        }

        // The plunder is a part of the guild war. Players who have just closed its list want to go on, so they see no
        // advertisement.
        var bOpensPlunder = ShowPlunderOnce();
        yield return WaitWhile(() => m_vPlunderMgrCTRL.Exists());
        yield return WaitWhile(() => a_bUseNET && !m_bLobbyStarted);
        yield return SuggestNextStep(bCanAdvertise: !bOpensPlunder);
    }

    /// <summary>
    /// Tells the player that the others have voted them out of the battlefield, if that has just happened.
    /// </summary>
    public IEnumerator SuccessKickMessage()
    {
        if (!KQ_ResMGR.a_inst.a_bKickState)
            yield break;

        KQ_ResMGR.a_inst.a_bKickState = false;
        var vBox = ShowMessage(Localization.Get("text_key_ui_success_kick_msg"));
        yield return WaitWhile(() => vBox.Exists());
    }

    /// <summary>
    /// Suggests the stage after the last one that the player has cleared. Does nothing if it was suggested already, or
    /// if all of the hero's stats are too low for it.
    /// </summary>
    public void CheckSTAGE()
    {
        var vLast = GetMyLastStage();
        var vHero = Account.GetCharacterDB();
        if (vLast?.a_vNext is not { } vNext || vHero == null)
            return;

        var bWasSuggested = vLast.a_iID == m_vPrevMyLastStage?.a_iID;
        var vRecommended = KQ_CoreLevelData.GetCoreLevelData(vNext.a_iCoreLevel);
        if (bWasSuggested || vRecommended == null)
            return;

        var iLowStats = 0;
        if (vHero.GetSTAT(KQ_StatType.AP) < vRecommended.a_lSearchAP)
            iLowStats++;
        if (vHero.GetSTAT(KQ_StatType.DP) < vRecommended.a_lSearchDP)
            iLowStats++;
        if (vHero.GetSTAT(KQ_StatType.HP) < vRecommended.a_lSearchHP)
            iLowStats++;

        var bAreAllLow = iLowStats >= NextStageKeys.Count;
        if (bAreAllLow)
            return;

        m_vPrevMyLastStage = vLast;
        TryStageMSG(NextStageKeys[iLowStats], vNext);
    }

    /// <summary>Asks the player whether to play a stage.</summary>
    public void TryStageMSG(string strKEY, KQ_StageData vStage)
    {
        var strQuestion = Localization.Format(strKEY, Localization.Get(vStage.a_strNameKey));
        AskToConfirm(strQuestion, CreateEventDelegate(this, nameof(TrySTAGE), vStage.a_iID));
    }

    /// <summary>Selects a stage on the world map, and leads the player there.</summary>
    public void TrySTAGE(int iStageID)
    {
        KQ_ResMGR.a_inst.a_iCurrentStageID = iStageID;
        MoveToNPC(KQ_ContentsMoveNPCType.adventure);
    }

    /// <summary>Shows what the player has earned by repeating a stage automatically.</summary>
    private IEnumerator ShowRepeatResult()
    {
        CheckContinuityExploreRsult();
        return WaitWhile(() => m_vContinuityExploreResultCTRL.Exists());
    }

    /// <summary>Offers to equip better items that the player has found.</summary>
    private IEnumerator OfferFoundGear()
    {
        m_bHasOfferedGear = true;
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(vFinish: null);
        return WaitWhile(() => KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());
    }

    /// <summary>
    /// Opens the list of the plunder if the player has just come back from a fight there. Returns whether it is open.
    /// </summary>
    private bool ShowPlunderOnce()
    {
        if (KQ_AccountMGR.a_inst.a_vTerritoryConfig is { a_bPlunderEndCheck: true } vWar)
        {
            vWar.a_bPlunderEndCheck = false;
            ResetPlunderMGR();
        }

        return m_vPlunderMgrCTRL.Exists();
    }

    /// <summary>
    /// Leads the player to the person to whom they were going when they left the last screen. Otherwise decides at
    /// random whether to suggest the next stage, to show advertisements, or to do nothing.
    /// </summary>
    private IEnumerator SuggestNextStep(bool bCanAdvertise)
    {
        var bWasGoingToSomebody = KQ_ResMGR.a_inst.a_eMoveToNPC != Nobody;
        if (bWasGoingToSomebody)
        {
            MoveToNPC(KQ_ResMGR.a_inst.a_eMoveToNPC);
            yield break;
        }

        if (!AwaitsTutorial(KQ_TutorialTYPE.Adventure) && KQ_FormulaData.IsShowNextStageMsg())
        {
            CheckSTAGE();
            yield break;
        }

        if (!bCanAdvertise || m_bAdvertised || !DecideToAdvertise())
            yield break;

        yield return LoadAdvertisements(vWaitUI: null);
        ShowAdvertisements();
    }

    /// <summary>
    /// Decides at random whether to show the advertisements. The rate of the first one counts for all. It is a
    /// percentage.
    /// </summary>
    private static bool DecideToAdvertise() =>
        KQ_ShopMGR.a_inst.a_vTownPopup.FirstOrDefault() is { } vFirst && vFirst.a_btEnableRate > KQ_Util.Random(100);

    /// <summary>
    /// Waits while a condition is true, and while the player is writing. A popup would cover the text that they have
    /// begun.
    /// </summary>
    private static IEnumerator WaitWhile(Func<bool> isTrue)
    {
        while (isTrue() || Ui.Current.Typing is { Text: not "" })
            yield return null;
    }

    private static IEnumerator WaitUntilNotTyping() => WaitWhile(() => false);
}
