namespace Orvane.Game;

// The switches that let the game fight by itself.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_AutoAncientBtnType
    {
        button_root,
        btn_none_ancient_skill,
        btn_auto_use_ancient_skill,
    }

    /// <summary>By <see cref="KQ_AutoPlayType"/>: the button of the present type is shown, and leads to the next.</summary>
    public SceneObject?[]? m_vAutoPlay;

    /// <summary>Shown while automatic play is not allowed.</summary>
    public SceneObject? m_vAutoPlayLock;

    /// <summary>By <see cref="KQ_AutoAncientBtnType"/>.</summary>
    public SceneObject?[]? m_vAutoAncientButtons;

    /// <summary>Shown during an automatic repeat run.</summary>
    public SceneObject?[]? m_vConsecutivelyState;

    /// <summary>Shown while the place is fixed, and while it is free.</summary>
    public SceneObject?[]? m_vFixLocations;

    /// <summary>Moves the fixed place to where the character stands; shown while automatic play holds one.</summary>
    public SceneObject? m_vTargetPick;

    private SceneObject? m_vSimpleMsgCTRL;
    private bool m_bAncientSkill;

    public bool a_IsFixedLocation => m_vFixLocations.At(0).OrNone()?.Active == true;

    private static KQ_CharacterCtrl? MainChar => Stage.OrNone()?.a_vMainChar.OrNone();

    private bool IsRepeating => Mode is AdventureMode && KQ_GameMGR.a_bConsecutivelyFlag;

    /// <param name="bShow">False in the tutorial.</param>
    public void InitAutoPlayButton(KQ_StageType eType, bool bShow)
    {
        if (Earner is not { } vHero)
            return;

        var bAllowed = StageMode.Of(eType) is not AdventureMode || AdventureMode.MayPlayItself(vHero.GetStageDB(m_vStageData?.a_iID ?? 0));
        vHero.a_eAutoType = bShow && bAllowed ? KQ_ResMGR.a_inst.a_eAutoPlayType : KQ_AutoPlayType.none;
        if (!bAllowed && m_vAutoPlay.At((int)KQ_AutoPlayType.none).OrNone()?.Get<Button>().OrNone() is { } vLocked)
        {
            vLocked.Clicked.Clear();
            vLocked.Clicked.Add(new Callback(this, nameof(NotClearRecordEvent)));
            m_vAutoPlayLock.OrNone()?.SetActive(true);
        }

        m_vAutoPlay.ShowOnly(bShow && !ShowMercenaryButton() ? (int)vHero.a_eAutoType : -1);
        if (bShow)
            InitAutoAncientSkillButton(vHero);
    }

    public void InitAutoSetting(bool bShow)
    {
        SetStageAutoHuntCheck(bShow);
        SetConsecutivelyCheck();
    }

    /// <summary>A repeat run never waits for the player's hands.</summary>
    public void SetStageAutoHuntCheck(bool bShow)
    {
        if (bShow && IsRepeating && KQ_ResMGR.a_inst.a_eAutoPlayType == KQ_AutoPlayType.none)
            OnSwitchAutoPlay(KQ_AutoPlayType.use_active);
    }

    public void SetConsecutivelyCheck() => ShowConsecutively(IsRepeating);

    public void OnSwitchAutoPlay(KQ_AutoPlayType eType)
    {
        if (MainChar.OrNone() is not { a_vCharacterDB: { } vHero } vChar)
            return;

        vHero.a_eAutoType = KQ_ResMGR.a_inst.a_eAutoPlayType = eType;
        m_vAutoPlay.ShowOnly((int)eType);
        ResetAutoAncientSkill(vHero);
        ShowTargetPick();
        vChar.SendCC_UNIT(false, true);
    }

    public void NotClearRecordEvent()
    {
        if (!m_vSimpleMsgCTRL.Exists())
            m_vSimpleMsgCTRL = Screen?.SimpleMessageBox(Localization.Get("text_key_not_clear_stage"));
    }

    public void CancelConseutively() => Screen?.AskToConfirm(
        Localization.Get("text_key_ui_ask_cancel_consecutively"), new Callback(this, nameof(OffConsecutively)));

    public void OffConsecutively()
    {
        ShowConsecutively(false);
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        if (Stage.OrNone() is { a_eAutoUpdate: not KQ_AutoUpdateMsgType.None } vStage)
            vStage.a_eAutoUpdate = KQ_AutoUpdateMsgType.After_Completion_Progress;
    }

    public SceneObject? GetAutoAncientButton(KQ_AutoAncientBtnType eType) => m_vAutoAncientButtons.At((int)eType);

    public void InitAutoAncientSkillButton(KQ_CharacterDB vHero)
    {
        m_bAncientSkill = vHero.GetSKILL(KQ_SkillSLOT.ancient_Active) != null;
        ResetAutoAncientSkill(vHero);
    }

    public void CheckAutoAncientSkill()
    {
        var bOn = KQ_ResMGR.a_inst.a_bAutoAncientSkill;
        GetAutoAncientButton(KQ_AutoAncientBtnType.btn_none_ancient_skill).OrNone()?.SetActive(!bOn);
        GetAutoAncientButton(KQ_AutoAncientBtnType.btn_auto_use_ancient_skill).OrNone()?.SetActive(bOn);
    }

    /// <param name="vIndex">0 switches on.</param>
    public void OnSwitchAutoAncientSkill(KQ_IndexCtrl? vIndex)
    {
        if (vIndex.Exists() && MainChar.OrNone() is { a_vCharacterDB: { } vHero } vChar)
        {
            KQ_ResMGR.a_inst.a_bAutoAncientSkill = vIndex.a_iIndex == 0;
            ResetAutoAncientSkill(vHero);
            vChar.SendCC_UNIT(false, true);
        }
    }

    /// <summary>Only a field is wide enough to need it.</summary>
    public void InitFixLocationButton(KQ_StageType eType) =>
        m_vFixLocations.ShowOnly(StageMode.Of(eType) is FieldMode ? 1 : -1);

    public void OnSwitchFixLocation(SceneObject? vSelf, SceneObject? vTarget)
    {
        if (Stage.OrNone() is not { } vStage || vStage.a_vMainChar.OrNone() is not { } vChar)
            return;

        if (vSelf.Exists() && vTarget.Exists())
        {
            vSelf.SetActive(!vSelf.Active);
            vTarget.SetActive(!vTarget.Active);
        }

        ShowTargetPick();
        if (!a_IsFixedLocation)
        {
            vChar.OnDestroyFixLocation();
            return;
        }

        if (vStage.a_vTargetCharCtrl.OrNone() is { } vEntry)
        {
            vEntry.SetTarget(false);
            vStage.ResetTargetCharCtrl(null);
        }

        HoldPlace(vStage, vChar);
    }

    public void CancelFixLocation()
    {
        if (a_IsFixedLocation)
            OnSwitchFixLocation(m_vFixLocations.At(0), m_vFixLocations.At(1));
    }

    /// <summary>In a room, automatic play goes on around the spot where the character stands.</summary>
    public void SetTargetPosition()
    {
        if (!KQ_UIBase.a_bCanUseNET || MainChar.OrNone() is not { a_vCharacterDB.a_eAutoType: not KQ_AutoPlayType.none } vChar)
            return;

        vChar.PickAutoTarget(vChar.Owner.Position);
        if (a_IsFixedLocation)
            HoldPlace(Stage!, vChar);
    }

    // The marker on the ground stands where automatic play returns to, and the others are told of it.
    private static void HoldPlace(KQ_PlayUI vStage, KQ_CharacterCtrl vChar)
    {
        vChar.OnEntryFixLocation();
        vStage.SendCC_FIXLOCATION(vChar.GetCC_FIXLOCATION(), WholeRoom);
    }

    private void ShowTargetPick() =>
        m_vTargetPick.OrNone()?.SetActive(a_IsFixedLocation && MainChar?.a_vCharacterDB?.a_eAutoType != KQ_AutoPlayType.none);

    private void ShowConsecutively(bool bShow)
    {
        foreach (var vMarker in m_vConsecutivelyState ?? [])
            vMarker.OrNone()?.SetActive(bShow);
    }

    private void ResetAutoAncientSkill(KQ_CharacterDB vHero)
    {
        var bOffered = m_bAncientSkill && vHero.a_eAutoType == KQ_AutoPlayType.use_active;
        GetAutoAncientButton(KQ_AutoAncientBtnType.button_root).OrNone()?.SetActive(bOffered);
        CheckAutoAncientSkill();
        vHero.a_bUseAutoAncientSKILL = bOffered && KQ_ResMGR.a_inst.a_bAutoAncientSkill;
    }
}
