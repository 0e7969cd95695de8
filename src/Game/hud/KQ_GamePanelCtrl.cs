namespace Orvane.Game;

/// <summary>The panel over a running stage. It has no frames of its own: the stage sets it up and drives it.</summary>
public partial class KQ_GamePanelCtrl : KQ_SimpleComp
{
    /// <summary>The main character's experience.</summary>
    public KQ_GaugeCtrl? m_vCharEXP;

    /// <summary>The main character's life.</summary>
    public KQ_GaugeCtrl? m_vCharHP;

    /// <summary>The life in numbers.</summary>
    public Label? m_vCharHPValue;

    /// <summary>The experience in per cent.</summary>
    public Label? m_vCharEXPValue;

    /// <summary>The main character's level.</summary>
    public Label? m_vCharLevel;

    /// <summary>The portraits, by character slot.</summary>
    public SceneObject?[]? m_vCharacterIcons;

    /// <summary>The presentation that leads to the pause window. It must not hang below the controls, which a pause hides.</summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    /// <summary>Shown in every stage but the arena.</summary>
    public SceneObject? m_vPauseButton;

    /// <summary>Shown in the arena only.</summary>
    public SceneObject? m_vArenaExitButton;

    /// <summary>The last lines of the chat.</summary>
    public KQ_ChatPreViewCtrl? m_vChatPreView;

    /// <summary>The parent of the row of buffs.</summary>
    public SceneObject? m_vBuffUI;

    /// <summary>The potion's button.</summary>
    public KQ_PotionCtrl? m_vPotionCtrl;

    private KQ_StageData? m_vStageData;

    public KQ_GaugeCtrl? a_vCharEXP => m_vCharEXP;

    public KQ_GaugeCtrl? a_vCharHP => m_vCharHP;

    public Label? a_vCharLevel => m_vCharLevel;

    public KQ_CutsceneCtrl? a_vCutsceneCtrl => m_vCutsceneCtrl;

    public KQ_ChatPreViewCtrl? a_vChatPreView => m_vChatPreView;

    public SceneObject? a_vBuffUI => m_vBuffUI;

    public KQ_PotionCtrl? a_vPotionCtrl => m_vPotionCtrl;

    /// <summary>The name of the unit that was last given a gauge.</summary>
    public string a_strBossNameKey { get; private set; } = "";

    private static StageMode Mode => KQ_UIBase.CurrentMode;

    // The running stage's own object, since only that may keep what the mode has put up.
    private static StageMode ModeOf(KQ_StageType eType) => Mode.Type == eType ? Mode : StageMode.Of(eType);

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
        if (m_vPauseButton.Exists() && m_vArenaExitButton.Exists())
        {
            // An arena match can only be given up.
            var bPauses = StageMode.Of(eType) is not ArenaMode;
            m_vPauseButton.SetActive(bPauses);
            m_vArenaExitButton.SetActive(!bPauses);
        }
    }

    public void ResetCharIcon(int iSlot) => m_vCharacterIcons.ShowOnly(iSlot);

    public void UpdateHPValue()
    {
        if (Stage.OrNone()?.a_vMainChar.OrNone() is { } vChar)
            m_vCharHPValue.OrNone()?.SetNumbers("text_key_ui_format_val_per_val", vChar.a_iHP, vChar.a_iMaxHP);
    }

    public void UpdateExpValue()
    {
        if (Stage.OrNone()?.a_vMainChar.OrNone()?.a_vUnitBaseDB is not { } vDB)
            return;

        var dPercent = vDB.a_lMaxEXP > 0 ? Math.Round(vDB.a_lLevelEXP * 100 / (double)vDB.a_lMaxEXP, 2) : 0;
        m_vCharEXPValue.OrNone()?.SetNumbers("text_key_ui_format_exp_value", dPercent);
    }

    public void UsingPotionResponse()
    {
        if (m_vPotionCtrl.OrNone() is { Owner.Active: true } vPotion)
            vPotion.UsingPotionResponse();
    }

    public void OpenPopupPause()
    {
        if (Stage.OrNone() is { Mode: FreeFightMode } vFreeFight)
            vFreeFight.OnFreeFightPopUp(false);
        else if (Stage.OrNone() is { } vStage)
            PresentPause(vStage);
    }

    /// <summary>Leads to the pause window.</summary>
    private void PresentPause(KQ_PlayUI vStage)
    {
        if (m_vCutsceneCtrl.OrNone() is not { Owner.ActiveInTree: true } vPresentation)
            return;

        if (vStage.a_bTutorialSTAGE)
            KQ_TutorialMGR.a_inst.DenyBackButton();
        else
        {
            vStage.LockMainCharCutscene();
            vPresentation.Execute();
        }
    }

    /// <summary>The stage may have been won meanwhile. Its exit has input off, so that nobody could end that pause.</summary>
    public void PopupGamePause()
    {
        if (!KQ_UIBase.a_bLockAction)
            Stage.OrNone()?.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
    }

    public void ClickChatIcon() => Screen?.OpenChattingCTRL();
}
