namespace Orvane.Game;

/// <summary>In-game HUD. The stage screen sets it up and calls <see cref="UpdateUI"/> every frame.</summary>
public partial class KQ_GamePanelCtrl : KQ_SimpleComp
{
    /// <summary>Experience gauge of the main character.</summary>
    public KQ_GaugeCtrl? m_vCharEXP;

    /// <summary>Health gauge of the main character.</summary>
    public KQ_GaugeCtrl? m_vCharHP;

    /// <summary>Current and maximum health as numbers.</summary>
    public Label? m_vCharHPValue;

    /// <summary>Progress to the next level in percent.</summary>
    public Label? m_vCharEXPValue;

    /// <summary>Level of the main character.</summary>
    public Label? m_vCharLevel;

    /// <summary>Portraits. The index is the account's character slot.</summary>
    public SceneObject?[]? m_vCharacterIcons;

    /// <summary>
    /// Cutscene that plays before the pause window opens. Its sequence must be attached to the 3D root, because this
    /// panel is hidden during a pause.
    /// </summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    /// <summary>Pause button. Shown in all stages except the arena.</summary>
    public SceneObject? m_vPauseButton;

    /// <summary>Button to give up an arena match. Shown instead of the pause button.</summary>
    public SceneObject? m_vArenaExitButton;

    /// <summary>Latest chat messages.</summary>
    public KQ_ChatPreViewCtrl? m_vChatPreView;

    /// <summary>Parent of the buff icons.</summary>
    public SceneObject? m_vBuffUI;

    /// <summary>Potion button.</summary>
    public KQ_PotionCtrl? m_vPotionCtrl;

    private KQ_StageData? m_vStageData;

    public KQ_GaugeCtrl? a_vCharEXP => m_vCharEXP;

    public KQ_GaugeCtrl? a_vCharHP => m_vCharHP;

    public Label? a_vCharLevel => m_vCharLevel;

    public KQ_CutsceneCtrl? a_vCutsceneCtrl => m_vCutsceneCtrl;

    public KQ_ChatPreViewCtrl? a_vChatPreView => m_vChatPreView;

    public SceneObject? a_vBuffUI => m_vBuffUI;

    public KQ_PotionCtrl? a_vPotionCtrl => m_vPotionCtrl;

    /// <summary>Text key of the name on the boss gauge that was assigned last.</summary>
    public string a_strBossNameKey { get; private set; } = "";

    private static StageMode Mode => KQ_UIBase.CurrentMode;

    private static KQ_CharacterCtrl? MainChar => Stage?.a_vMainChar.OrNull();

    private static KQ_CharacterDB? CurrentHero => Account.GetCharacterDB();

    private static KQ_Session? GameRoom => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);

    public virtual void UpdateUI() => UpdateTimer();

    public void InitStageResult(KQ_StageData vStage)
    {
        m_vStageData = vStage;
        m_fTimeLeft = vStage.a_vTimeLimit[(int)KQ_StageResult.Perfect];
        m_eCurrentResult = KQ_StageResult.None;
        ShowItemCount([]);
    }

    public void InitPauseButton(KQ_StageType eType)
    {
        if (!m_vPauseButton.Exists() || !m_vArenaExitButton.Exists())
            return;

        // An arena match cannot be paused, only given up.
        var bCanPause = StageMode.Get(eType) is not ArenaMode;
        m_vPauseButton.SetActive(bCanPause);
        m_vArenaExitButton.SetActive(!bCanPause);
    }

    public void ResetCharIcon(int iSlot) => m_vCharacterIcons.ShowOnly(iSlot);

    public void UpdateHPValue()
    {
        if (MainChar is { } vChar)
            m_vCharHPValue.OrNull()?.SetNumbers("text_key_ui_format_val_per_val", vChar.a_iHP, vChar.a_iMaxHP);
    }

    public void UpdateExpValue()
    {
        if (MainChar?.a_vUnitBaseDB is not { } vDB)
            return;

        var dPercent = vDB.a_lMaxEXP > 0 ? Math.Round(vDB.a_lLevelEXP * 100 / (double)vDB.a_lMaxEXP, 2) : 0;
        m_vCharEXPValue.OrNull()?.SetNumbers("text_key_ui_format_exp_value", dPercent);
    }

    public void UsingPotionResponse()
    {
        if (m_vPotionCtrl.Exists() && m_vPotionCtrl.Owner.Active)
            m_vPotionCtrl.UsingPotionResponse();
    }

    public void OpenPopupPause()
    {
        if (Stage is not { } vStage)
            return;

        if (vStage.Mode is FreeFightMode)
            vStage.OnFreeFightPopUp(bFinish: false);
        else
            PlayPauseCutscene(vStage);
    }

    /// <summary>
    /// Plays the cutscene that moves the camera close to the hero and then opens the pause window. The tutorial has no
    /// pause.
    /// </summary>
    private void PlayPauseCutscene(KQ_PlayUI vStage)
    {
        if (!m_vCutsceneCtrl.Exists() || !m_vCutsceneCtrl.Owner.ActiveInTree)
            return;

        if (vStage.a_bTutorialSTAGE)
        {
            KQ_TutorialMGR.a_inst.DenyBackButton();
            return;
        }

        // Cutscenes of the hero's own animations must not move the camera at the same time.
        vStage.LockMainCharCutscene();

        // At its end, this cutscene calls PopupGamePause.
        m_vCutsceneCtrl.Execute();
    }

    /// <summary>Opens the pause window. Called when the pause cutscene has finished.</summary>
    public void PopupGamePause()
    {
        // The stage may have been won during the cutscene. Input is locked then, so the player could never resume.
        if (KQ_UIBase.a_bLockAction)
            return;

        Stage?.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
    }

    public void ClickChatIcon() => CurrentScreen?.OpenChattingCTRL();
}
