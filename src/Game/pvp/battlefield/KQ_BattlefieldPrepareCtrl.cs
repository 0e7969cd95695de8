namespace Orvane.Game;

/// <summary>Labels of the battlefield's menu.</summary>
public enum KQ_BattlefieldPrepareLabel
{
    LimitRating,
    MyRating,
    Contribute,
    Count,
}

/// <summary>
/// Menu of the battlefield. It selects the difficulty that suits the hero, shows when the battlefield opens, and lets
/// the player turn invitations off.
/// </summary>
public class KQ_BattlefieldPrepareCtrl : DungeonMenu
{
    /// <summary>Labels, by <see cref="KQ_BattlefieldPrepareLabel"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Buttons of unlocked difficulties, by <see cref="KQ_Difficulty"/>.</summary>
    public Button[] m_vDifficultyOPENs = [];

    /// <summary>Buttons of locked difficulties, by <see cref="KQ_Difficulty"/>.</summary>
    public Button[] m_vDifficultyLOCKs = [];

    /// <summary>Switch for invitations: [0] on, [1] off.</summary>
    public SceneObject?[]? m_vInviteAllow;

    [Needed]
    public Sprite m_vStagePreviewIMG = null!;

    /// <summary>Factor by which the difficulty multiplies the drops.</summary>
    [Needed]
    public Label? m_vFactor;

    [Needed]
    public Button m_vStartButton = null!;

    /// <summary>Shown in place of the start button while the battlefield is closed.</summary>
    [Needed]
    public SceneObject m_vClosed = null!;

    /// <summary>Says when the battlefield opens next.</summary>
    [Needed]
    public Label? m_vCloseNotice;

    private readonly OrderedDictionary<KQ_Difficulty, KQ_StageData> m_dicStageDATA = [];
    private KQ_Difficulty m_eCurrentDifficulty = KQ_Difficulty.count;

    protected override string HelpUrlKey => "text_key_url_battlefield_explanation";

    private KQ_StageData? CurrentStage => m_dicStageDATA.GetValueOrDefault(m_eCurrentDifficulty);

    public Label? GetLabel(KQ_BattlefieldPrepareLabel eLabel) => m_vLabels.At((int)eLabel);

    /// <summary>Fills the menu when it opens. On the first visit, the menu also explains the battlefield.</summary>
    public void ResetBattlefieldPrepare()
    {
        // Switch the input on again, because a tutorial that walks the hero to a menu switches it off.
        CurrentScreen?.EnableINPUT(true);
        ShowUnlockedDifficulties();

        // This selects the hardest difficulty for which the hero is strong enough.
        OnSelectDifficultys();
        m_vNpcDialogue.Begin();
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.battlefield, bStageUI: false);
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Battlefield);
        ShowHelpOnFirstVisit(
            KQ_ExplanatinTYPE.Battlefield,
            bSeen: KQ_ResMGR.a_inst.a_CheckBattlefieldExplanation,
            markSeen: vSettings => vSettings.a_CheckBattlefieldExplanation = true
        );
        ResetStartButton();
        ShowDamageForDrops();
    }

    private void ShowUnlockedDifficulties()
    {
        foreach (var (i, vButton) in m_vDifficultyOPENs.Index())
        {
            bool bExists = m_dicStageDATA.TryGetValue((KQ_Difficulty)i, out var vStage);
            bool bIsUnlocked = bExists && IsUnlocked(vStage!);
            vButton.Owner.SetActive(bIsUnlocked);
            m_vDifficultyLOCKs[i].Owner.SetActive(!bIsUnlocked);
        }
    }

    /// <summary>Shows which part of the damage to a boss players have to do in order to get drops.</summary>
    private void ShowDamageForDrops() =>
        ResetFormatKEY(
            GetLabel(KQ_BattlefieldPrepareLabel.Contribute),
            "text_key_ui_reinforce_ready_information_04",
            KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield)
        );

    public override void Redraw()
    {
        ResetStartButton();
        ResetRecommended();
    }

    /// <summary>Closes the open message or, if there is none, this menu.</summary>
    public void CloseBattlefieldPrepare()
    {
        bool bMessageClosed = CloseMessage();
        if (!bMessageClosed)
            (CurrentScreen as KQ_SquareUI)?.BattlefieldPrepareEnd();
    }

    /// <summary>Selects the hardest difficulty whose rating the hero reaches, even if it is locked.</summary>
    public void OnSelectDifficultys()
    {
        var vReached = m_dicStageDATA.Values.TakeWhile(HeroReachesRating);
        SelectDifficulty(vReached.LastOrDefault()?.a_eDifficulty ?? KQ_Difficulty.easy);
    }

    private static bool HeroReachesRating(KQ_StageData vStage)
    {
        var vRating = GetRatingInStage(vStage, Hero);
        if (vRating == null)
            return false;

        var eGrade = (KQ_ItemGradeType)vRating.a_iRatingCode;
        return DefineOf(vStage)?.InspectionGradeLevel(eGrade, vRating.a_iRatingLevel) == true;
    }

    public void OnSelectDifficulty(Button vButton) =>
        SelectDifficulty((KQ_Difficulty)Array.IndexOf(m_vDifficultyOPENs, vButton));

    /// <summary>Says which stage unlocks a difficulty.</summary>
    public void OnDifficultyLockNotice(Button vButton)
    {
        var eDifficulty = (KQ_Difficulty)Array.IndexOf(m_vDifficultyLOCKs, vButton);
        var vRequiredStage = m_dicStageDATA.GetValueOrDefault(eDifficulty)?.a_vRequired;
        if (vRequiredStage == null)
            return;

        ShowMessage(Localization.Format("text_key_format_open_condition", StageLock.FormatName(vRequiredStage)));
    }

    /// <summary>
    /// Shows the ratings for which the selected difficulty is meant, and that of the hero. A warning appears if the
    /// hero's is too low.
    /// </summary>
    public void ResetRecommended()
    {
        var vStage = CurrentStage;
        if (vStage == null || DefineOf(vStage) is not { } vRange)
            return;

        RatingWarningTweenSTOP();
        var vRating = GetRatingInStage(vStage, Hero);
        if (vRating == null)
            return;

        string strRange = vRange.ToString(m_eCurrentDifficulty);
        ResetFormatKEY(GetLabel(KQ_BattlefieldPrepareLabel.LimitRating), PlainValueKey, strRange);
        ShowRating(GetLabel(KQ_BattlefieldPrepareLabel.MyRating), vRating);

        var eHeroGrade = (KQ_ItemGradeType)vRating.a_iRatingCode;
        bool bIsTooWeak = eHeroGrade < vRange.a_eMinGrade;
        if (bIsTooWeak)
            RatingWarningTweenPLAY();
    }

    /// <summary>Shows the start button, or the next opening time while the battlefield is closed.</summary>
    public void ResetStartButton()
    {
        bool bIsOpen = KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.start;
        m_vStartButton.Owner.SetActive(bIsOpen);
        m_vClosed.SetActive(!bIsOpen);
        if (bIsOpen)
            return;

        string? strNextOpening = CurrentScreen?.NextBattlefieldTime();
        if (strNextOpening != null)
            ResetFormatKEY(m_vCloseNotice, "text_key_ui_battlefield_open_timer", strNextOpening);
    }

    /// <summary>Enters the selected battlefield, if it is open and unlocked.</summary>
    public void OnStartBattlefield()
    {
        if (KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.normal)
        {
            ShowMessage(Localization.Get("text_key_ui_deny_insert_battle_field"));
            return;
        }

        var vStage = CurrentStage;
        if (vStage == null || Hero == null || !IsRequiredStageClear(vStage))
            return;

        var vRequest = Account.DoAPI_STAGE_START(vStage.a_iID, onFinish: new(this, nameof(OnAPIComplete)));
        SendStartRequest(vStage, vRequest);
    }

    public void OnAPIComplete() => m_vStageCtrl.LoadScene();

    public void NextNpcTalk() => m_vNpcDialogue.Next();

    public void OnClick_BattlefieldInfo() => OpenHelpPage();

    /// <summary>Turns invitations on or off.</summary>
    /// <param name="vSwitch">The pressed part of the switch.</param>
    public void SetAllowInvite(SceneObject vSwitch)
    {
        bool bWasOn = vSwitch == m_vInviteAllow.At(0);
        bool bIsOn = !bWasOn;
        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = bIsOn;
        KQ_ResMGR.a_inst.SaveBattleFieldInviteFlag(bIsOn ? 1 : 0);
        m_vInviteAllow.ShowOnly(bIsOn ? 0 : 1);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        GetStages(KQ_StageType.battlefield).ForEach(vStage => m_dicStageDATA[vStage.a_eDifficulty] = vStage);
        m_vInviteAllow.ShowOnly(KQ_ResMGR.a_inst.a_BattleFieldInviteOption ? 0 : 1);
    }

    /// <summary>Returns the range of ratings for a battlefield, or null if the tables do not have it.</summary>
    internal static KQ_BattleFieldDefine? DefineOf(KQ_StageData vStage) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BattleFieldDefine>(KQ_ChartType.BattleFieldDefine, vStage.a_iID);

    /// <summary>Selects a difficulty. Shows its picture, its factor for rewards, and the recommended rating.</summary>
    private void SelectDifficulty(KQ_Difficulty eDifficulty)
    {
        m_eCurrentDifficulty = eDifficulty;

        // Each difficulty has two buttons in the same place: one if it is unlocked, and one if it is locked.
        foreach (var (i, vButton) in m_vDifficultyOPENs.Index())
        {
            bool bIsSelected = i == (int)eDifficulty;
            vButton.Chosen = bIsSelected;
            m_vDifficultyLOCKs[i].Chosen = bIsSelected;
        }

        m_vStagePreviewIMG.SpriteName = CurrentStage?.a_strStageImageNameKey;
        StageLock.StyleStartButton(m_vStartButton, bReady: CurrentStage is { } vStage && IsUnlocked(vStage));

        float fRewardFactor = KQ_FormulaData.GetBattlefieldDiffcultyBtRate(eDifficulty);
        ResetFormatKEY(m_vFactor, FactorKey, fRewardFactor);
        ResetRecommended();
    }
}
