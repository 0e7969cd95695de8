namespace Orvane.Game;

public enum KQ_BattlefieldPrepareLabel
{
    LimitRating,
    MyRating,
    Contribute,
    Count,
}

/// <summary>
/// The battlefield's menu: the difficulty that suits the hero, whether he takes invitations, and when it opens.
/// </summary>
public class KQ_BattlefieldPrepareCtrl : DungeonMenu
{
    /// <summary>By <see cref="KQ_BattlefieldPrepareLabel"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>By difficulty.</summary>
    public Button[] m_vDifficultyOPENs = [],
        m_vDifficultyLOCKs = [];

    /// <summary>The switch while it is on, and while it is off.</summary>
    public SceneObject?[]? m_vInviteAllow;

    [Needed]
    public Sprite m_vStagePreviewIMG = null!;

    /// <summary>What the difficulty multiplies the drops by.</summary>
    [Needed]
    public Label? m_vFactor;

    /// <summary>The second stands in the first one's place outside the hours.</summary>
    [Needed]
    public SceneObject m_vStartButton = null!,
        m_vClosed = null!;

    /// <summary>Names the next opening.</summary>
    [Needed]
    public Label? m_vCloseNotice;

    private readonly OrderedDictionary<KQ_Difficulty, KQ_StageData> m_dicStageDATA = [];
    private KQ_Difficulty m_eCurrentDifficulty = KQ_Difficulty.count;

    protected override string HelpUrlKey => "text_key_url_battlefield_explanation";

    protected override string HelpPicture => "picture_battlefield";

    private KQ_StageData? CurrentStage => m_dicStageDATA.GetValueOrDefault(m_eCurrentDifficulty);

    public Label? GetLabel(KQ_BattlefieldPrepareLabel eLabel) => m_vLabels.At((int)eLabel);

    public void ResetBattlefieldPrepare()
    {
        CurrentScreen?.EnableINPUT(true);
        foreach (var (i, vButton) in m_vDifficultyOPENs.Index())
        {
            var bOpen = m_dicStageDATA.TryGetValue((KQ_Difficulty)i, out var vStage) && IsUnlocked(vStage);
            vButton.Owner.SetActive(bOpen);
            m_vDifficultyLOCKs[i].Owner.SetActive(!bOpen);
        }

        OnSelectDifficultys();
        m_vNpcDialogue.Begin();
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.battlefield, false);
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Battlefield);
        ShowHelpOnFirstVisit(KQ_ExplanatinTYPE.Battlefield, KQ_ResMGR.a_inst.a_CheckBattlefieldExplanation, vRes =>
            vRes.a_CheckBattlefieldExplanation = true
        );
        ResetStartButton();
        ResetFormatKEY(
            GetLabel(KQ_BattlefieldPrepareLabel.Contribute),
            "text_key_ui_reinforce_ready_information_04",
            KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield)
        );
    }

    public override void Redraw()
    {
        ResetStartButton();
        ResetRecommended();
    }

    public void CloseBattlefieldPrepare()
    {
        if (!CloseMessage())
            (CurrentScreen as KQ_SquareUI)?.BattlefieldPrepareEnd();
    }

    /// <summary>Chooses the last difficulty of the run whose ratings the hero reaches, locked or not.</summary>
    public void OnSelectDifficultys()
    {
        var vReached = m_dicStageDATA.Values.TakeWhile(vStage =>
            Hero is { } vHero
            && GetRatingInStage(vStage, vHero) is { } vRating
            && DefineOf(vStage)?.InspectionGradeLevel((KQ_ItemGradeType)vRating.a_iRatingCode, vRating.a_iRatingLevel)
                == true
        );
        Select(vReached.LastOrDefault()?.a_eDifficulty ?? KQ_Difficulty.easy);
    }

    public void OnSelectDifficulty(Button vButton) => Select((KQ_Difficulty)Array.IndexOf(m_vDifficultyOPENs, vButton));

    public void OnDifficultyLockNotice(Button vButton)
    {
        if (
            m_dicStageDATA.GetValueOrDefault((KQ_Difficulty)Array.IndexOf(m_vDifficultyLOCKs, vButton))?.a_vRequired is
            { } vFirst
        )
        {
            ShowMessage(Localization.Format("text_key_format_open_condition", Localization.Get(vFirst.a_strNameKey)));
        }
    }

    public void ResetRecommended()
    {
        if (CurrentStage is not { } vStage || DefineOf(vStage) is not { } vField)
            return;

        RatingWarningTweenSTOP();
        if (Hero is not { } vHero || GetRatingInStage(vStage, vHero) is not { } vRating)
            return;

        ResetFormatKEY(
            GetLabel(KQ_BattlefieldPrepareLabel.LimitRating),
            m_strValueKEY,
            vField.ToString(m_eCurrentDifficulty)
        );
        ShowRating(GetLabel(KQ_BattlefieldPrepareLabel.MyRating), vRating);
        if (vRating.a_iRatingCode < (int)vField.a_eMinGrade)
            RatingWarningTweenPLAY();
    }

    public void ResetStartButton()
    {
        var bRuns = KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.start;
        m_vStartButton.SetActive(bRuns);
        m_vClosed.SetActive(!bRuns);
        if (!bRuns && CurrentScreen?.NextBattlefieldTime() is { } strTime)
            ResetFormatKEY(m_vCloseNotice, "text_key_ui_battlefield_open_timer", strTime);
    }

    public void OnStartBattlefield()
    {
        if (KQ_AccountCtrl.a_eBattleStatus is not (KQ_BattleStatusType.start or KQ_BattleStatusType.addition))
        {
            ShowMessage(Localization.Get("text_key_ui_deny_insert_battle_field"));
        }
        else if (CurrentStage is { } vStage && Hero != null && IsRequiredStageClear(vStage))
        {
            SendStartRequest(
                vStage,
                Account.DoAPI_STAGE_START(
                    vStage.a_iID,
                    false,
                    false,
                    false,
                    0,
                    0,
                    0,
                    0,
                    false,
                    new(this, nameof(OnAPIComplete))
                )
            );
        }
    }

    public void OnAPIComplete() => m_vStageCtrl.LoadScene();

    public void NextNpcTalk() => m_vNpcDialogue.Next();

    public void OnClick_BattlefieldInfo() => OpenHelpPage();

    public void SetAllowInvite(SceneObject vSwitch)
    {
        var bAllow = KQ_ResMGR.a_inst.a_BattleFieldInviteOption = vSwitch != m_vInviteAllow.At(0);
        KQ_ResMGR.a_inst.SaveBattleFieldInviteFlag(bAllow ? 1 : 0);
        m_vInviteAllow.ShowOnly(bAllow ? 0 : 1);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        GetStages(KQ_StageType.battlefield).ForEach(vStage => m_dicStageDATA[vStage.a_eDifficulty] = vStage);
        m_vInviteAllow.ShowOnly(KQ_ResMGR.a_inst.a_BattleFieldInviteOption ? 0 : 1);
    }

    internal static KQ_BattleFieldDefine? DefineOf(KQ_StageData vStage) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BattleFieldDefine>(KQ_ChartType.BattleFieldDefine, vStage.a_iID);

    private void Select(KQ_Difficulty eDifficulty)
    {
        m_eCurrentDifficulty = eDifficulty;
        foreach (var (i, vButton) in m_vDifficultyOPENs.Index())
            vButton.Chosen = m_vDifficultyLOCKs[i].Chosen = i == (int)eDifficulty;

        m_vStagePreviewIMG.SpriteName = CurrentStage?.a_strStageImageNameKey;
        ResetFormatKEY(m_vFactor, FactorKey, KQ_FormulaData.GetBattlefieldDiffcultyBtRate(eDifficulty));
        ResetRecommended();
    }
}
