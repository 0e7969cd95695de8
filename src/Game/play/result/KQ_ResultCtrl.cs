using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>
/// Result window of every stage. Shows a victory, a defeat, a death with the offer of a revival, or a pause.
/// </summary>
public partial class KQ_ResultCtrl : KQ_Component
{
    /// <summary>
    /// Cutscene that closes the window when the player goes on playing. Has to call <see cref="CloseReslutWindow"/> at
    /// its end.
    /// </summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    /// <summary>Parts that a victory shows. The index is an <see cref="eSuccessGroups"/>.</summary>
    public SceneObject?[]? m_vSuccessGroups;

    /// <summary>Parts that a death shows. The index is an <see cref="eDeathGroups"/>.</summary>
    public SceneObject?[]? m_vDeathGroups;

    /// <summary>Parts that a defeat shows. The index is an <see cref="eFailGroups"/>.</summary>
    public SceneObject?[]? m_vFailGroups;

    /// <summary>Parts that a pause shows. The index is an <see cref="ePauseGroups"/>.</summary>
    public SceneObject?[]? m_vPauseGroups;

    /// <summary>Labels of the window. The index is an <see cref="eLabelGroups"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Pictures of the window. The index is a <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>Headline that says how the stage has ended.</summary>
    public Label? m_vHeadline;

    public Colour m_vResultPerfectColors = Colour.White;
    public Colour m_vResultGoodColors = Colour.White;
    public Colour m_vResultNotbadColors = Colour.White;

    /// <summary>Animations of the stars. The index is the grade as a <see cref="KQ_StageResult"/>.</summary>
    public TweenPlayer?[]? m_vRankPerTweenPlayer;

    /// <summary>Animation for a defeat and a pause.</summary>
    public TweenPlayer? m_vFixedTweenPlayer;

    /// <summary>
    /// Animations that draw attention to gold and experience during a death or a pause, because the player could lose
    /// them.
    /// </summary>
    public ScaleTween?[]? m_vGoldExpTweenScale;

    /// <summary>Line between the earnings and the items.</summary>
    public SceneObject? m_vBottomLine;

    /// <summary>[0] emblem of a victory in modes without stars.</summary>
    public SceneObject?[]? m_vSuccessFailTitle;

    /// <summary>Background of the earnings.</summary>
    public SceneObject? m_vDecoBack;

    /// <summary>Empty stars, which the stars of a victory cover.</summary>
    public SceneObject? m_vRankDecoBack;

    /// <summary>[0] number of players whom the hero has killed.</summary>
    public Label?[]? m_vBattleFieldCountLabel;

    /// <summary>[0] number of monsters that the hero has killed.</summary>
    public Label?[]? m_vSubjugateCountLabel;

    public KQ_ResultGuideCtrl? m_vResultGuideCtrl;
    public KQ_ResultMenuCtrl? m_vResultMenuCtrl;
    public KQ_KeyInputCtrl? m_vKeyInputCtrl;

    /// <summary>Says that the game looks for an opponent.</summary>
    public SceneObject? m_vArenaMatchWait;

    private KQ_StageResult m_eResult = KQ_StageResult.None;
    private bool m_bSuccess = true;
    private KQ_CharacterCtrl? m_vMainChar;
    private KQ_StageData? m_vStageData;

    /// <summary>True if the window was opened because the main character has died.</summary>
    [NotContent]
    public bool a_bDieUI { get; set; }

    public KQ_StageResult a_eResult => m_eResult;

    public KQ_KeyInputCtrl? a_vKeyInputCtrl => m_vKeyInputCtrl.OrNull();

    /// <summary>Label for explanations that only some modes show.</summary>
    public Label? a_vPublicNotice => GetLabels(Line.public_notice);

    /// <summary>Seconds that the player has played in this stage.</summary>
    private static float PlayedSeconds => Stage.OrNull()?.a_vGamePanel.OrNull()?.a_fTimer ?? 0;

    private static StageMode Mode => KQ_UIBase.CurrentMode;

    /// <summary>Headline of a pause. Among other players, the fight goes on behind the window.</summary>
    private static string PauseKey =>
        KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_ongoing" : "text_key_ui_result_paused";

    /// <summary>True if the player has won the stage.</summary>
    public bool HasWon => IsGraded && !m_bForfeited;

    /// <summary>True if the player has lost, and the hero can no longer be revived.</summary>
    public bool HasFailed { get; private set; }

    /// <summary>True if the window was opened for a victory, which always has a grade.</summary>
    private bool IsGraded => m_eResult.IsVictory();

    /// <summary>Parts that show the hero's level.</summary>
    internal Part[] LevelRow => [Line.level, Line.currentexp, m_vCurrentExp, Line.remain_level_reward];

    /// <summary>Parts that show gold and experience.</summary>
    internal static Part[] Gains => [Line.exp, Line.exp_title, Line.gold, Line.gold_title];

    /// <summary>Fills the window for the outcome of a stage.</summary>
    /// <param name="eResult">Grade of a victory, Failed after a death, or Pause.</param>
    /// <param name="bSuccess">True for a victory and for a pause.</param>
    /// <param name="vMainChar">The player's hero.</param>
    public virtual void ResetStageResult(KQ_StageResult eResult, bool bSuccess, KQ_CharacterCtrl? vMainChar)
    {
        if (m_vSuccessGroups == null || m_vDeathGroups == null || m_vFailGroups == null)
            return;

        InitWindow(eResult, bSuccess, vMainChar);
        SetPartsActive(Mode.ShowsStars, m_vRankDecoBack);
        ShowOutcome(eResult, bSuccess);
        if (Mode.ShowsStars)
            PlayTween(eResult);

        // In a pause, the empty stars would look like a bad grade. They are hidden only now, because PlayTween plays no
        // animation without them.
        if (eResult == KQ_StageResult.Pause)
            Hide(m_vRankDecoBack);
    }

    private void ShowOutcome(KQ_StageResult eResult, bool bSuccess)
    {
        // A restart of the game has to wait until the player has got the rewards of the victory.
        if (IsGraded && bSuccess)
            CloseRestartMessage();

        if (IsGraded)
        {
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
    }

    /// <summary>Colour of the earnings for a grade, a defeat or a pause.</summary>
    public virtual Colour GetResultColor(KQ_StageResult eResult) =>
        eResult switch
        {
            KQ_StageResult.Perfect => m_vResultPerfectColors,
            KQ_StageResult.Good => m_vResultGoodColors,
            KQ_StageResult.NotBad => m_vResultNotbadColors,
            _ => Colour.FromRgba(0xFFCC66FF),
        };

    /// <summary>Sets the colour of gold, experience and merit.</summary>
    public void ResetResultLineColor(Colour vColour)
    {
        Line[] vLines = [Line.exp, Line.exp_title, Line.gold, Line.gold_title, Line.merit_title];
        foreach (var eLabel in vLines)
            GetLabels(eLabel).OrNull()?.Colour = vColour;
    }

    /// <summary>Shows by which factor a good grade has raised the earnings.</summary>
    public void ResetMagnification(KQ_StageResult eResult)
    {
        if (eResult is KQ_StageResult.Perfect or KQ_StageResult.Good)
            Write(Line.magnification, FactorKey, KQ_FormulaData.GetRewardRATE(eResult));
        else
            Write(Line.magnification, PlainValueKey, "");
    }

    /// <summary>Plays the animation for a grade, a defeat or a pause.</summary>
    public void PlayTween(KQ_StageResult eResult)
    {
        var hasStarAnimations = m_vRankPerTweenPlayer?.Length == (int)KQ_StageResult.Count;
        if (!hasStarAnimations)
            return;

        if (eResult.IsVictory())
        {
            m_vRankPerTweenPlayer.At((int)eResult).OrNull()?.PlayForward();
            return;
        }

        // This animation shows the empty stars, so it must not play if the mode has put something else in their place.
        var bAreStarsReplaced = m_vRankDecoBack.OrNull() is { Active: false };
        if (!bAreStarsReplaced)
            m_vFixedTweenPlayer.OrNull()?.PlayForward();
    }

    /// <summary>
    /// Shows a hint for this kind of stage. During a pause, it does not lead to the shop. The first stage has no way to
    /// the shop either, because it leads only to the town.
    /// </summary>
    public void ShowGuideCtrl(bool bPause)
    {
        if (!m_vResultGuideCtrl.Exists() || m_vStageData == null)
            return;

        Show(m_vResultGuideCtrl);
        var isFirstStage = Stage.OrNull()?.a_bTutorialSTAGE == true;
        m_vResultGuideCtrl.ResetITEM(this, m_vStageData, bPause || isFirstStage);
    }

    /// <summary>
    /// Shows what the player has to pay another run with. Hidden during a pause, and in modes without a price.
    /// </summary>
    public void ShowResultMenuCtrl(bool bPause)
    {
        var hasPrice = Mode.Price != KQ_ResourceType.count && Mode is not PlunderMode;
        if (m_vStageData != null && hasPrice && !bPause)
            m_vResultMenuCtrl.OrNull()?.ResetITEM(Mode.Type);
        else
            Hide(m_vResultMenuCtrl);
    }

    /// <summary>Starts the countdown after which a mercenary leaves the stage.</summary>
    public void CountdownAndExit() => Show(Line.countdown_and_exit);

    /// <summary>Says that the game looks for an opponent.</summary>
    public void ShowWaiting() => Show(m_vArenaMatchWait);

    public void DestroyWaitUI() => Hide(m_vArenaMatchWait);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
    }

    /// <summary>
    /// Updates everything that can change while the window is open: countdowns, time, kills and numbers that count up.
    /// </summary>
    protected override void OnFrame()
    {
        base.OnFrame();

        // The flag is set while the game repeats an adventure automatically.
        if (KQ_GameMGR.a_bConsecutivelyFlag)
            ConsecutivelyExplore();
        else
            m_vConsecutivelyObject.OrNull()?.SetActive(false);

        UpdateDeathCount();
        UpdatePlayTime();
        UpdateKillCount();
        UpdateCounting();
    }

    /// <summary>Hides all parts that belong to a certain outcome, and shows the name of the stage.</summary>
    private void InitWindow(KQ_StageResult eResult, bool bSuccess, KQ_CharacterCtrl? vMainChar)
    {
        m_eResult = eResult;
        m_bSuccess = bSuccess;
        m_vMainChar = vMainChar;
        ResetAllGroups();

        var iStageID = KQ_ResMGR.a_inst.a_iCurrentStageID;
        m_vStageData = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID);
        Write(Line.Title, m_vStageData?.a_strNameKey ?? "");

        // Only a good grade raises the earnings, so at first no factor is shown.
        ResetMagnification(KQ_StageResult.None);
        ShowHeroName();
    }

    /// <summary>
    /// Closes the message that the game restarts soon. The restart waits until the victory has been paid.
    /// </summary>
    private void CloseRestartMessage()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        var vMessage = vScreen.a_vPopupUIs.OrNull()?.Find<KQ_AutoUpdateMsgCtrl>();
        vScreen.DestroyUI(vMessage.OrNull()?.Owner);
    }

    /// <summary>Draws attention to gold and experience, which the player could lose.</summary>
    private void HighlightEarningsAtRisk()
    {
        foreach (var vTween in m_vGoldExpTweenScale ?? [])
            vTween.OrNull()?.Enabled = true;
    }
}
