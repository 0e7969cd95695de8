using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// The two groups of buttons, which the player can fold away, and the marks on them: open modes, bonus events and news.
public partial class KQ_SquareUI
{
    /// <summary>The group on the right folds by itself after this many seconds.</summary>
    private const float SecondsUnfolded = 5;

    /// <summary>
    /// Buttons of the bottom row. The index is a <see cref="KQ_BotButtonType"/>. The last child of each button is its
    /// mark for bonus events.
    /// </summary>
    public SceneObject?[]? m_vContentsButton;

    /// <summary>Mark that is shown if any of the other marks for news is shown.</summary>
    public SceneObject? m_vRTShortcutMainNotify;

    /// <summary>Marks for news about friends and the storage box.</summary>
    public SceneObject?[]? m_vRTShortcutNotifys;

    private bool m_bRightEnableFlag;

    // True if the bottom row is unfolded.
    private bool m_bBottomEnableFlag;

    /// <summary>Buttons of the bottom row, as indices of <see cref="m_vContentsButton"/>.</summary>
    public enum KQ_BotButtonType
    {
        arena,
        battlefield,
        kaya,
        daily,
        stage,
        subjugate,
        raid,
        openbg,
        count,
    }

    private bool IsRightGroupFolded => m_bRightEnableFlag;

    /// <summary>Folds or unfolds the group on the right.</summary>
    public void OpenRightButtonSet() => FoldRightGroup(!IsRightGroupFolded);

    public void FoldRightGroup(bool bFolded)
    {
        m_bRightEnableFlag = bFolded;
        PlayTweens(GetSquareUIObject(contents_group_set), bFolded);
        OnClickRightButtonSet(GetSquareUIObject(contents_group_arrow));
    }

    /// <summary>Turns the arrow of the group on the right. It points to where the group would move.</summary>
    public void OnClickRightButtonSet(SceneObject? vArrow) =>
        vArrow.OrNull()?.LocalEuler = new Vector3(0, 0, IsRightGroupFolded ? 180 : 0);

    public void InitBasicCorutine() => Start(ResetRightUI());

    /// <summary>
    /// Runs as long as the town, and folds the group on the right when it has been unfolded for some seconds.
    /// </summary>
    public IEnumerator ResetRightUI()
    {
        var fUnfoldedSeconds = 0f;
        while (true)
        {
            fUnfoldedSeconds = IsRightGroupFolded ? 0 : fUnfoldedSeconds + Time.Delta;
            if (fUnfoldedSeconds >= SecondsUnfolded)
                OpenRightButtonSet();

            yield return null;
        }
    }

    /// <summary>Folds or unfolds the bottom row.</summary>
    public void OpenBottomButtonSet()
    {
        m_bBottomEnableFlag = !m_bBottomEnableFlag;
        foreach (var vButton in m_vContentsButton ?? [])
            PlayTweens(vButton, m_bBottomEnableFlag);

        UpdateEVENT();
        ResetStatusIcons();
    }

    /// <summary>Moves all buttons out of the screen while the player drags, and back afterwards.</summary>
    public void ResetTweenGroupUI(bool bState) => PlayTweens(GetSquareUIObject(ui_group), bState);

    /// <summary>Marks the battlefield while it is open, and shows the button for its drops from then on.</summary>
    public void ResetBattleIcon(KQ_BattleStatusType eStatus)
    {
        var bIsKnown = !AwaitsTutorial(KQ_TutorialTYPE.Battlefield);
        MarkOpenMode(
            eOnButton: battle_in_icon,
            eWhileFolded: battle_out_icon,
            bIsKnown && eStatus == KQ_BattleStatusType.start
        );
        if (!m_vMiniGameCtrl.Exists())
            ShowPart(btn_battlefield_reward, bIsKnown && eStatus > KQ_BattleStatusType.ready);
    }

    /// <summary>Marks the trials and shows the button for their drops while they are open.</summary>
    public void ResetSubjugateIcon(KQ_BattleStatusType eStatus)
    {
        var bIsKnown = !AwaitsTutorial(KQ_TutorialTYPE.Suppression);
        var bIsOpen = bIsKnown && eStatus == KQ_BattleStatusType.start;
        MarkOpenMode(eOnButton: subjugate_shortcut_in, eWhileFolded: subjugate_shortcut_out, bIsOpen);
        if (!m_vMiniGameCtrl.Exists())
            ShowPart(btn_subjugate_reward, bIsOpen);
    }

    /// <summary>Marks the arena while free fights are open there.</summary>
    public void ResetArenaIcon(KQ_FreeFightStatusType eStatus) =>
        MarkOpenMode(
            eOnButton: arena_shortcut_in,
            eWhileFolded: arena_shortcut_out,
            eStatus == KQ_FreeFightStatusType.start
        );

    public override void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        base.ResetBattleFieldState(vRecord);
        ResetBattleIcon((KQ_BattleStatusType)vRecord.btStatus);
    }

    public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord)
    {
        base.ResetFreeFightState(vRecord);
        ResetArenaIcon(KQ_AccountCtrl.a_eFreeFightStatus);
    }

    public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord)
    {
        base.OnConquestStatus(vRecord);
        ResetSubjugateIcon((KQ_BattleStatusType)vRecord.btStatus);
    }

    /// <summary>
    /// Shows both marks of the trials when a boss has appeared there. In names, trials are also called "subjugate" or
    /// "suppression".
    /// </summary>
    public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        const byte btAppeared = 1;

        base.OnCS_BOSSSPAWN_ACK(vRecord);

        // This message comes over another session than the one about the end of the trials, and may be late.
        var bIsOpen = KQ_AccountCtrl.a_eSubjugateStatus == KQ_BattleStatusType.start;
        var bIsKnown = !AwaitsTutorial(KQ_TutorialTYPE.Suppression);
        var bHasBoss = vRecord.btAction == btAppeared;
        var bShowsMarks = bIsKnown && bIsOpen && bHasBoss;
        ShowPart(subjugate_shortcut_in, bShowsMarks);
        ShowPart(subjugate_shortcut_out, bShowsMarks);
        MenuOf<KQ_SubjugatePrepareCtrl>(KQ_NpcPrepareMenu.Subjugate).OrNull()?.ResetBossMonsterAppear();
    }

    /// <summary>
    /// Updates the marks for bonus events. While the bottom row is folded, a single mark stands for all of its buttons.
    /// </summary>
    public override void UpdateEVENT()
    {
        var vEvents = KQ_EventMGR.a_inst;
        KQ_StageType[] vModesInRow = [.. NpcOfButton.SelectMany(ModesOfferedBy)];
        ShowPart(battle_hottime_icon, !m_bBottomEnableFlag && vEvents.GetEventContents(vModesInRow));
        ShowPart(hot_time, vEvents.GetEventContents([.. ModesOfferedBy(KQ_ContentsMoveNPCType.guild)]));
        ResetButtonHottime();
    }

    /// <summary>
    /// Marks each button of the bottom row whose modes have a bonus event, and explains it in the tooltip.
    /// </summary>
    public void ResetButtonHottime()
    {
        for (var eButton = KQ_BotButtonType.arena; eButton < KQ_BotButtonType.count; eButton++)
        {
            var vButton = m_vContentsButton.At((int)eButton).OrNull();
            if (vButton == null || vButton.Children.Count == 0)
                continue;

            var vModes = ModesOfferedBy(NpcOfButton[(int)eButton]);
            var strEvent = FindEventOfModes(vModes);

            // In the layout, the mark for events is the last part of each button.
            vButton.Children[^1].SetActive(strEvent != "");
            vButton.Get<Tooltip>().OrNull()?.Text = strEvent;
        }
    }

    /// <summary>
    /// Explains the events of the first mode that has any. Returns an empty text if no mode has an event.
    /// </summary>
    private static string FindEventOfModes(IEnumerable<KQ_StageType> vModes) =>
        vModes
            .Select(eType => KQ_EventMGR.a_inst.GetEventContents(eType, bStageUI: false))
            .FirstOrDefault(strText => strText != "", "");

    /// <summary>Shows or hides the mark for a kind of news, and the mark that stands for all of them.</summary>
    public override void RightTopNotify(KQ_RightTopNotify eType, bool bNotify)
    {
        base.RightTopNotify(eType, bNotify);
        var eNews = KQ_ResMGR.a_eRightTopNotify;
        m_vRTShortcutMainNotify.OrNull()?.SetActive(eNews != KQ_RightTopNotify.none);
        foreach (var eKind in (ReadOnlySpan<KQ_RightTopNotify>)[KQ_RightTopNotify.friend, KQ_RightTopNotify.storagebox])
            m_vRTShortcutNotifys.At(RTNotifyToIndex(eKind)).OrNull()?.SetActive(eNews.HasFlag(eKind));
    }

    public void OnButtonSubjugateReward() => CreateContentsRewardPopup(KQ_StageType.subjugate);

    public void OnButtonBattlefieldReward() => CreateContentsRewardPopup(KQ_StageType.battlefield);

    /// <summary>Opens the popup in which the player collects what bosses have dropped.</summary>
    public void CreateContentsRewardPopup(KQ_StageType eType)
    {
        ClosePopup(ref m_vContentsRewardPopupCtrl);
        m_vContentsRewardPopupCtrl = AddPopup<KQ_ContentsRewardPopupCtrl>(KQ_Constant.m_strContentsRewardPopupUI);
        m_vContentsRewardPopupCtrl.OrNull()?.InitCtrl(eType);
    }

    /// <summary>Hides the buttons of the forum, for countries without one.</summary>
    public void ResetRightButtonGroupByCountry()
    {
        ShowPart(btn_cafe, false);
        ShowPart(btn_event, false);
    }

    /// <summary>Returns true if the tutorial of a mode has not ended yet.</summary>
    private static bool AwaitsTutorial(KQ_TutorialTYPE eType) => KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)eType];

    /// <summary>
    /// Shows or hides the mark for an open mode. There are two: one on the mode's button, and one that replaces it
    /// while the bottom row is folded.
    /// </summary>
    private void MarkOpenMode(KQ_SquareUIGroupType eOnButton, KQ_SquareUIGroupType eWhileFolded, bool bOpen)
    {
        ShowPart(eOnButton, bOpen);
        ShowPart(eWhileFolded, bOpen && !m_bBottomEnableFlag);
    }

    private void ResetStatusIcons()
    {
        ResetBattleIcon(KQ_AccountCtrl.a_eBattleStatus);
        ResetSubjugateIcon(KQ_AccountCtrl.a_eSubjugateStatus);
        ResetArenaIcon(KQ_AccountCtrl.a_eFreeFightStatus);
    }
}
