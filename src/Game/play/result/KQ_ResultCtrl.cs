using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>The window of a stage's outcome: success, death, failure or pause, for every kind of stage.</summary>
public partial class KQ_ResultCtrl : KQ_Component
{
    /// <summary>Takes the window away when play goes on; it must end in <see cref="CloseReslutWindow"/>.</summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    /// <summary>By <see cref="eSuccessGroups"/>.</summary>
    public SceneObject?[]? m_vSuccessGroups;

    /// <summary>By <see cref="eDeathGroups"/>.</summary>
    public SceneObject?[]? m_vDeathGroups;

    /// <summary>By <see cref="eFailGroups"/>.</summary>
    public SceneObject?[]? m_vFailGroups;

    /// <summary>By <see cref="ePauseGroups"/>.</summary>
    public SceneObject?[]? m_vPauseGroups;

    /// <summary>By <see cref="eLabelGroups"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>By <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>Names the outcome.</summary>
    public Label? m_vHeadline;

    public Colour m_vResultPerfectColors = Colour.White;
    public Colour m_vResultGoodColors = Colour.White;
    public Colour m_vResultNotbadColors = Colour.White;

    /// <summary>One for each grade.</summary>
    public TweenPlayer?[]? m_vRankPerTweenPlayer;

    /// <summary>For a failure and a pause.</summary>
    public TweenPlayer? m_vFixedTweenPlayer;

    /// <summary>Draw the eye to what a pause or a death puts at stake.</summary>
    public ScaleTween?[]? m_vGoldExpTweenScale;

    /// <summary>The rule between the gains and the rewards.</summary>
    public SceneObject? m_vBottomLine;

    /// <summary>The emblem of a success that has no stars is the first.</summary>
    public SceneObject?[]? m_vSuccessFailTitle;

    /// <summary>Lies behind the gains.</summary>
    public SceneObject? m_vDecoBack;

    /// <summary>The places of the stars.</summary>
    public SceneObject? m_vRankDecoBack;

    /// <summary>The first counts the players that were struck down.</summary>
    public Label?[]? m_vBattleFieldCountLabel;

    /// <summary>The first counts the monsters that were struck down.</summary>
    public Label?[]? m_vSubjugateCountLabel;

    public KQ_ResultGuideCtrl? m_vResultGuideCtrl;
    public KQ_ResultMenuCtrl? m_vResultMenuCtrl;
    public KQ_KeyInputCtrl? m_vKeyInputCtrl;

    /// <summary>Says that an opponent is being looked for.</summary>
    public SceneObject? m_vArenaMatchWait;

    private KQ_StageResult m_eResult = KQ_StageResult.None;
    private bool m_bSuccess = true;
    private KQ_CharacterCtrl? m_vMainChar;
    private KQ_StageData? m_vStageData;

    /// <summary>The window was opened for a death.</summary>
    [NotContent]
    public bool a_bDieUI { get; set; }

    public KQ_StageResult a_eResult => m_eResult;

    public KQ_KeyInputCtrl? a_vKeyInputCtrl => m_vKeyInputCtrl.OrNull();

    public Label? a_vPublicNotice => GetLabels(Line.public_notice);

    private static float PlayedSeconds => Stage.OrNull()?.a_vGamePanel.OrNull()?.a_fTimer ?? 0;

    private static StageMode Mode => KQ_UIBase.CurrentMode;

    /// <summary>A fight with others goes on behind the window.</summary>
    private static string PauseKey =>
        KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_ongoing" : "text_key_ui_result_paused";

    public bool HasWon => IsGraded && !m_bForfeited;

    /// <summary>No revival is on offer any more.</summary>
    public bool HasFailed { get; private set; }

    private bool IsGraded => m_eResult < KQ_StageResult.Count;

    internal Part[] LevelRow => [Line.level, Line.currentexp, m_vCurrentExp, Line.remain_level_reward];

    internal static Part[] Gains => [Line.exp, Line.exp_title, Line.gold, Line.gold_title];

    public virtual void ResetStageResult(KQ_StageResult eResult, bool bSuccess, KQ_CharacterCtrl? vMainChar)
    {
        if (m_vSuccessGroups == null || m_vDeathGroups == null || m_vFailGroups == null)
            return;

        Open(eResult, bSuccess, vMainChar);
        SetPartsActive(Mode.ShowsStars, m_vRankDecoBack);
        if (IsGraded)
        {
            // The run is won: a restart that is due waits until it has been paid.
            if (bSuccess && CurrentScreen is { } vScreen)
                vScreen.DestroyUI(vScreen.a_vPopupUIs.OrNull()?.Find<KQ_AutoUpdateMsgCtrl>().OrNull()?.Owner);

            ActiveSuccessUI(eResult);
        }
        else if (eResult == KQ_StageResult.Failed)
        {
            ActiveDeathUI();
        }
        else if (eResult == KQ_StageResult.Pause)
        {
            ActivePauseUI();
        }

        if (Mode.ShowsStars)
            PlayTween(eResult);

        // Empty stars would read as a verdict.
        if (eResult == KQ_StageResult.Pause)
            Hide(m_vRankDecoBack);
    }

    public virtual Colour GetResultColor(KQ_StageResult eResult) =>
        eResult switch
        {
            KQ_StageResult.Perfect => m_vResultPerfectColors,
            KQ_StageResult.Good => m_vResultGoodColors,
            KQ_StageResult.NotBad => m_vResultNotbadColors,
            _ => Colour.FromRgba(0xFFCC66FF),
        };

    public void ResetResultLineColor(Colour vColour)
    {
        foreach (
            var eLabel in (ReadOnlySpan<eLabelGroups>)
                [Line.exp, Line.exp_title, Line.gold, Line.gold_title, Line.merit_title]
        )
        {
            GetLabels(eLabel).OrNull()?.Colour = vColour;
        }
    }

    public void ResetMagnification(KQ_StageResult eResult)
    {
        if (eResult is KQ_StageResult.Perfect or KQ_StageResult.Good)
            Write(Line.magnification, FactorKey, KQ_FormulaData.GetRewardRATE(eResult));
        else
            Write(Line.magnification, m_strValueKEY, "");
    }

    public void PlayTween(KQ_StageResult eResult)
    {
        // Playing the empty stars would show them again where a mode has put something else.
        if (
            m_vRankPerTweenPlayer?.Length == (int)KQ_StageResult.Count
            && (eResult < KQ_StageResult.Count || m_vRankDecoBack.OrNull()?.Active != false)
        )
        {
            (eResult < KQ_StageResult.Count ? m_vRankPerTweenPlayer.At((int)eResult) : m_vFixedTweenPlayer)
                .OrNull()
                ?.PlayForward();
        }
    }

    public void ShowGuideCtrl(bool bPause)
    {
        if (m_vResultGuideCtrl.Exists() && m_vStageData != null)
        {
            Show(m_vResultGuideCtrl);

            // The intro leads to the town alone, so that like a pause it offers no way into the shop.
            m_vResultGuideCtrl.ResetITEM(this, m_vStageData, bPause || Stage.OrNull()?.a_bTutorialSTAGE == true);
        }
    }

    public void ShowResultMenuCtrl(bool bPause)
    {
        if (m_vStageData != null && !bPause && Mode is { Price: not KQ_ResourceType.count } and not PlunderMode)
            m_vResultMenuCtrl.OrNull()?.ResetITEM(Mode.Type);
        else
            Hide(m_vResultMenuCtrl);
    }

    public void CountdownAndExit() => Show(Line.countdown_and_exit);

    public void ShowWaiting() => Show(m_vArenaMatchWait);

    public void DestroyWaitUI() => Hide(m_vArenaMatchWait);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (KQ_GameMGR.a_bConsecutivelyFlag)
            ConsecutivelyExplore();
        else
            m_vConsecutivelyObject.OrNull()?.SetActive(false);

        UpdateDeathCount();
        UpdatePlayTime();
        UpdateKillCount();
        UpdateFieldGains();
        UpdateShow();
    }

    private void Open(KQ_StageResult eResult, bool bSuccess, KQ_CharacterCtrl? vMainChar)
    {
        (m_eResult, m_bSuccess, m_vMainChar) = (eResult, bSuccess, vMainChar);
        ResetAllGroups();
        m_vStageData = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(
            KQ_ChartType.Stage,
            KQ_ResMGR.a_inst.a_iCurrentStageID
        );
        Write(Line.Title, m_vStageData?.a_strNameKey ?? "");
        ResetMagnification(KQ_StageResult.None);
        BeginShow();
    }

    private void Emphasise()
    {
        foreach (var vTween in m_vGoldExpTweenScale ?? [])
            vTween.OrNull()?.Enabled = true;
    }
}
