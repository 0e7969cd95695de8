namespace Orvane.Game;

// Buttons for automatic play, for holding a location, and for repeating a stage.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_AutoAncientBtnType
    {
        button_root,
        btn_none_ancient_skill,
        btn_auto_use_ancient_skill,
    }

    // Indices of m_vFixLocations.
    private const int LocationFixed = 0;
    private const int LocationFree = 1;

    /// <summary>
    /// One button for each <see cref="KQ_AutoPlayType"/>. Only the button of the current type is shown. Pressing it
    /// selects the next type.
    /// </summary>
    public SceneObject?[]? m_vAutoPlay;

    /// <summary>Lock icon. Shown while the stage does not allow automatic play.</summary>
    public SceneObject? m_vAutoPlayLock;

    /// <summary>Checkbox for the automatic ancient skill. [0] parent, [1] unchecked, [2] checked.</summary>
    public SceneObject?[]? m_vAutoAncientButtons;

    /// <summary>Shown while the stage is being repeated automatically.</summary>
    public SceneObject?[]? m_vConsecutivelyState;

    /// <summary>Switch that keeps automatic play at one location. [0] location fixed, [1] location free.</summary>
    public SceneObject?[]? m_vFixLocations;

    /// <summary>Button that moves the fixed location to where the character is now.</summary>
    public SceneObject? m_vHoldHereButton;

    private SceneObject? m_vSimpleMsgCTRL;
    private bool m_bAncientSkill;

    public bool a_IsFixedLocation => m_vFixLocations.At(LocationFixed) is { Active: true };

    private bool IsRepeating => Mode is AdventureMode && KQ_GameMGR.a_bConsecutivelyFlag;

    /// <summary>
    /// Shows the button for automatic play, and starts automatic play as the player has left it in the last stage.
    /// </summary>
    /// <param name="bShow">False in the tutorial, which has no automatic play.</param>
    public void InitAutoPlayButton(KQ_StageType eType, bool bShow)
    {
        if (CurrentHero is not { } vHero)
            return;

        if (!bShow)
        {
            vHero.a_eAutoType = KQ_AutoPlayType.none;
            m_vAutoPlay.HideAll();
            return;
        }

        var bAllowed = IsAutoPlayAllowed(eType, vHero);
        vHero.a_eAutoType = bAllowed ? KQ_ResMGR.a_inst.a_eAutoPlayType : KQ_AutoPlayType.none;
        if (!bAllowed)
            LockStartButton();

        // While the player serves as another player's mercenary, the mercenary button replaces these buttons.
        var bIsMercenary = ShowMercenaryButton();
        if (bIsMercenary)
            m_vAutoPlay.HideAll();
        else
            m_vAutoPlay.ShowOnly((int)vHero.a_eAutoType);

        InitAutoAncientSkillButton(vHero);
    }

    public void InitAutoSetting(bool bShow)
    {
        SetStageAutoHuntCheck(bShow);
        SetConsecutivelyCheck();
    }

    /// <summary>Turns automatic play on if the stage is being repeated automatically.</summary>
    public void SetStageAutoHuntCheck(bool bShow)
    {
        var bIsOff = KQ_ResMGR.a_inst.a_eAutoPlayType == KQ_AutoPlayType.none;
        if (bShow && IsRepeating && bIsOff)
            OnSwitchAutoPlay(KQ_AutoPlayType.use_active);
    }

    public void SetConsecutivelyCheck() => ShowRepeating(IsRepeating);

    /// <summary>Called when the player has selected another type of automatic play, or none.</summary>
    public void OnSwitchAutoPlay(KQ_AutoPlayType eType)
    {
        var vChar = MainChar;
        if (vChar?.a_vCharacterDB is not { } vHero)
            return;

        KQ_ResMGR.a_inst.a_eAutoPlayType = eType;
        vHero.a_eAutoType = eType;
        m_vAutoPlay.ShowOnly((int)eType);
        UpdateAutoAncientSkill(vHero);

        // The button "hold here" is only shown while the hero fights automatically and stays at a fixed place.
        UpdateHoldHereButton();
        vChar.SendState();
    }

    /// <summary>Tells the player that the stage must be cleared once before automatic play is allowed.</summary>
    public void NotClearRecordEvent()
    {
        if (!m_vSimpleMsgCTRL.Exists())
            m_vSimpleMsgCTRL = CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_not_clear_stage"));
    }

    public void CancelConseutively() =>
        CurrentScreen?.AskToConfirm(
            Localization.Get("text_key_ui_ask_cancel_consecutively"),
            new Callback(this, nameof(OffConsecutively))
        );

    public void OffConsecutively()
    {
        ShowRepeating(false);
        KQ_GameMGR.a_bConsecutivelyFlag = false;

        // If the client has to restart for maintenance, let the player finish this last run first.
        if (Stage is { } vStage && vStage.a_eAutoUpdate != KQ_AutoUpdateMsgType.None)
            vStage.a_eAutoUpdate = KQ_AutoUpdateMsgType.After_Completion_Progress;
    }

    public SceneObject? GetAutoAncientButton(KQ_AutoAncientBtnType eType) => m_vAutoAncientButtons.At((int)eType);

    public void InitAutoAncientSkillButton(KQ_CharacterDB vHero)
    {
        m_bAncientSkill = vHero.GetSKILL(KQ_SkillSLOT.ancient_Active) != null;
        UpdateAutoAncientSkill(vHero);
    }

    public void CheckAutoAncientSkill()
    {
        var bOn = KQ_ResMGR.a_inst.a_bAutoAncientSkill;
        GetAutoAncientButton(KQ_AutoAncientBtnType.btn_none_ancient_skill)?.SetActive(!bOn);
        GetAutoAncientButton(KQ_AutoAncientBtnType.btn_auto_use_ancient_skill)?.SetActive(bOn);
    }

    /// <param name="vIndex">Index of the pressed button: 0 turns the automatic skill on, 1 turns it off.</param>
    public void OnSwitchAutoAncientSkill(KQ_IndexCtrl? vIndex)
    {
        var vChar = MainChar;
        if (!vIndex.Exists() || vChar?.a_vCharacterDB is not { } vHero)
            return;

        KQ_ResMGR.a_inst.a_bAutoAncientSkill = vIndex.a_iIndex == 0;
        vHero.a_bUseAutoAncientSKILL = KQ_ResMGR.a_inst.a_bAutoAncientSkill;
        CheckAutoAncientSkill();
        vChar.SendState();
    }

    public void InitFixLocationButton(KQ_StageType eType)
    {
        if (StageMode.Get(eType) is FieldMode)
            m_vFixLocations.ShowOnly(LocationFree);
        else
            m_vFixLocations.HideAll();
    }

    /// <summary>
    /// Fixes the location of automatic play, or lets the character roam again. There is a button for each, and only one
    /// of them is shown.
    /// </summary>
    /// <param name="vSelf">The pressed button, which is hidden.</param>
    /// <param name="vTarget">The button that is shown instead.</param>
    public void OnSwitchFixLocation(SceneObject? vSelf, SceneObject? vTarget)
    {
        if (Stage is not { } vStage || MainChar is not { } vChar)
            return;

        // This also changes a_IsFixedLocation, which tells which of the buttons is shown.
        if (vSelf.Exists() && vTarget.Exists())
        {
            vSelf.SetActive(false);
            vTarget.SetActive(true);
        }

        UpdateHoldHereButton();
        if (a_IsFixedLocation)
        {
            // A hunt would lead the hero away from here.
            StopHuntingPlayer(vStage);
            FixLocation(vStage, vChar);
        }
        else
        {
            vChar.OnDestroyFixLocation();
        }
    }

    public void CancelFixLocation()
    {
        if (a_IsFixedLocation)
            OnSwitchFixLocation(m_vFixLocations.At(LocationFixed), m_vFixLocations.At(LocationFree));
    }

    /// <summary>Makes the character's position the new centre of automatic play. Only for multiplayer rooms.</summary>
    public void SetTargetPosition()
    {
        if (!KQ_UIBase.a_bCanUseNET || Stage is not { } vStage || MainChar is not { } vChar)
            return;

        var bAutoPlay = vChar.a_vCharacterDB is { a_eAutoType: not KQ_AutoPlayType.none };
        if (!bAutoPlay)
            return;

        // In spite of its name, this method picks no enemy. It sets the position to which the hero comes back when
        // there are no enemies.
        vChar.PickAutoTarget(vChar.Owner.Position);
        if (a_IsFixedLocation)
            FixLocation(vStage, vChar);
    }

    private bool IsAutoPlayAllowed(KQ_StageType eType, KQ_CharacterDB vHero)
    {
        if (StageMode.Get(eType) is not AdventureMode)
            return true;

        var vRecord = vHero.GetStageDB(m_vStageData?.a_iID ?? 0);
        return AdventureMode.CanAutoPlay(vRecord);
    }

    private void LockStartButton()
    {
        var vButton = m_vAutoPlay.At((int)KQ_AutoPlayType.none)?.Get<Button>();
        if (!vButton.Exists())
            return;

        vButton.Clicked.Clear();
        vButton.Clicked.Add(new Callback(this, nameof(NotClearRecordEvent)));
        m_vAutoPlayLock.OrNull()?.SetActive(true);
    }

    private static void StopHuntingPlayer(KQ_PlayUI vStage)
    {
        if (vStage.a_vTargetCharCtrl is not { } vTarget)
            return;

        vTarget.SetTarget(false);
        vStage.ResetTargetCharCtrl(vEntry: null);
    }

    /// <summary>Marks the character's position as the fixed location and tells the other players.</summary>
    private static void FixLocation(KQ_PlayUI vStage, KQ_CharacterCtrl vChar)
    {
        vChar.OnEntryFixLocation();
        vStage.SendCC_FIXLOCATION(vChar.GetCC_FIXLOCATION(), EveryoneInRoom);
    }

    private void UpdateHoldHereButton()
    {
        var bAutoPlayOff = MainChar?.a_vCharacterDB is { a_eAutoType: KQ_AutoPlayType.none };
        m_vHoldHereButton.OrNull()?.SetActive(a_IsFixedLocation && !bAutoPlayOff);
    }

    private void ShowRepeating(bool bShow)
    {
        foreach (var vObject in m_vConsecutivelyState ?? [])
            vObject.OrNull()?.SetActive(bShow);
    }

    /// <summary>
    /// Shows the checkbox when automatic play begins to use skills. It then stays until the end of the stage.
    /// </summary>
    private void UpdateAutoAncientSkill(KQ_CharacterDB vHero)
    {
        var bAvailable = m_bAncientSkill && vHero.a_eAutoType == KQ_AutoPlayType.use_active;
        vHero.a_bUseAutoAncientSKILL = bAvailable && KQ_ResMGR.a_inst.a_bAutoAncientSkill;
        if (!bAvailable)
            return;

        GetAutoAncientButton(KQ_AutoAncientBtnType.button_root)?.SetActive(true);
        CheckAutoAncientSkill();
    }
}
