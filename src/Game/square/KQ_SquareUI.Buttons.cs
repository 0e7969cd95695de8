using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// The two groups of buttons that fold away, and the marks on them: open contents, hot times and news.
public partial class KQ_SquareUI
{
    private const float SecondsUnfolded = 5;

    /// <summary>
    /// The bottom row, by <see cref="KQ_BotButtonType"/>. The last child of each is its hot-time mark.
    /// </summary>
    public SceneObject?[]? m_vContentsButton;

    /// <summary>Shown while any of the other marks is.</summary>
    public SceneObject? m_vRTShortcutMainNotify;

    /// <summary>The marks for news of friends and of the storage box.</summary>
    public SceneObject?[]? m_vRTShortcutNotifys;

    /// <summary>Before a hero may enter that stage, the right group waits folded.</summary>
    public int m_iUnfoldsFromStage;

    /// <summary>The right group is folded.</summary>
    private bool m_bRightEnableFlag;

    /// <summary>Nobody has asked for that.</summary>
    private bool m_bHasFoldedItself;

    private float m_fUnfolded;

    /// <summary>The bottom row is unfolded.</summary>
    private bool m_bBottomEnableFlag;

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

    public void OpenRightButtonSet() => FoldRightGroup(!m_bRightEnableFlag);

    public void FoldRightGroup(bool bFolded)
    {
        (m_bRightEnableFlag, m_bHasFoldedItself, m_fUnfolded) = (bFolded, false, 0);
        PlayTweens(GetSquareUIObject(contents_group_set), bFolded);
        OnClickRightButtonSet(GetSquareUIObject(contents_group_arrow));
    }

    /// <summary>Points the arrow the way that the group would go.</summary>
    public void OnClickRightButtonSet(SceneObject? vArrow) =>
        vArrow.OrNull()?.LocalEuler = new Vector3(0, 0, m_bRightEnableFlag ? 180 : 0);

    public void InitBasicCorutine()
    {
        if (!UnlockedByStage.IsUnlocked(m_iUnfoldsFromStage))
            FoldRightGroup(true);
        Start(ResetRightUI());
    }

    public IEnumerator ResetRightUI()
    {
        for (; ; m_fUnfolded += Time.Delta)
        {
            // A lesson that points at one of these buttons needs it in sight, however long the player has taken.
            var vSpot = KQ_TutorialMGR.a_inst.m_vTutorialCTRL.OrNull()?.a_vSpot.OrNull();
            var bPointedAt = vSpot?.Target.StartsWith("side/", StringComparison.Ordinal) == true;

            // Whoever leads the focus frame may be on his way there.
            var bLed = Ui.Current.IsFocusVisible;
            if (
                a_bShowsPopup
                || bLed
                || GetSquareUIObject(contents_group_set).OrNull() is { } vGroup && Ui.Current.PointsAt(vGroup)
            )
            {
                m_fUnfolded = 0;
            }
            var bWanted = bPointedAt || m_bHasFoldedItself && bLed && !a_bShowsPopup;
            if (bWanted ? m_bRightEnableFlag : !m_bRightEnableFlag && m_fUnfolded >= SecondsUnfolded)
            {
                FoldRightGroup(!bWanted);
                m_bHasFoldedItself = !bWanted;
            }

            yield return null;
        }
    }

    public void OpenBottomButtonSet()
    {
        m_bBottomEnableFlag = !m_bBottomEnableFlag;
        foreach (var vButton in m_vContentsButton ?? [])
            PlayTweens(vButton, m_bBottomEnableFlag);

        UpdateEVENT();
        ResetStatusIcons();
    }

    /// <summary>The buttons make way while the player drags.</summary>
    public void ResetTweenGroupUI(bool bState) => PlayTweens(GetSquareUIObject(ui_group), bState);

    public void ResetBattleIcon(KQ_BattleStatusType eStatus)
    {
        var bKnown = !AwaitsTutorial(KQ_TutorialTYPE.Battlefield);
        ShowOpen(battle_in_icon, battle_out_icon, bKnown && eStatus == KQ_BattleStatusType.start);
        if (!m_vMiniGameCtrl.Exists())
            Show(btn_battlefield_reward, bKnown && eStatus > KQ_BattleStatusType.ready);
    }

    public void ResetSubjugateIcon(KQ_BattleStatusType eStatus)
    {
        var bOpen = !AwaitsTutorial(KQ_TutorialTYPE.Suppression) && eStatus == KQ_BattleStatusType.start;
        ShowOpen(subjugate_shortcut_in, subjugate_shortcut_out, bOpen);
        if (!m_vMiniGameCtrl.Exists())
            Show(btn_subjugate_reward, bOpen);
    }

    public void ResetArenaIcon(KQ_FreeFightStatusType eStatus) =>
        ShowOpen(arena_shortcut_in, arena_shortcut_out, eStatus == KQ_FreeFightStatusType.start);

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

    public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        base.OnCS_BOSSSPAWN_ACK(vRecord);

        // The news of the trial's end may have come first, over another session.
        var bAbroad =
            !AwaitsTutorial(KQ_TutorialTYPE.Suppression)
            && vRecord.btAction == 1
            && KQ_AccountCtrl.a_eSubjugateStatus == KQ_BattleStatusType.start;
        ShowOpen(subjugate_shortcut_in, subjugate_shortcut_out, bAbroad);
        MenuOf<KQ_SubjugatePrepareCtrl>(KQ_NpcPrepareMenu.Subjugate).OrNull()?.ResetBossMonsterAppear();
    }

    public override void UpdateEVENT()
    {
        var vEvents = KQ_EventMGR.a_inst;
        Show(
            battle_hottime_icon,
            !m_bBottomEnableFlag && vEvents.GetEventContents([.. KeeperOfButton.SelectMany(OffersOf)])
        );
        Show(hot_time, vEvents.GetEventContents([.. OffersOf(KQ_ContentsMoveNPCType.guild)]));
        ResetButtonHottime();
    }

    public void ResetButtonHottime()
    {
        for (var eButton = KQ_BotButtonType.arena; eButton < KQ_BotButtonType.count; eButton++)
        {
            if (m_vContentsButton.At((int)eButton).OrNull()?.Children is not [.., var vMark])
                continue;

            var strEvents = OffersOf(KeeperOfButton[(int)eButton])
                .Select(eType => KQ_EventMGR.a_inst.GetEventContents(eType, false))
                .FirstOrDefault(strText => strText != "", "");
            vMark.SetActive(strEvents != "");
            vMark.Parent.OrNull()?.Get<Tooltip>().OrNull()?.Text = strEvents;
        }
    }

    public override void RightTopNotify(KQ_RightTopNotify eType, bool bNotify)
    {
        base.RightTopNotify(eType, bNotify);
        var eNews = KQ_ResMGR.a_eRightTopNotify;
        m_vRTShortcutMainNotify.OrNull()?.SetActive(eNews != KQ_RightTopNotify.none || Account.a_bHasGuildRequests);
        foreach (var eKind in (ReadOnlySpan<KQ_RightTopNotify>)[KQ_RightTopNotify.friend, KQ_RightTopNotify.storagebox])
            m_vRTShortcutNotifys.At(RTNotifyToIndex(eKind)).OrNull()?.SetActive(eNews.HasFlag(eKind));
    }

    public void OnButtonSubjugateReward() => CreateContentsRewardPopup(KQ_StageType.subjugate);

    public void OnButtonBattlefieldReward() => CreateContentsRewardPopup(KQ_StageType.battlefield);

    public void CreateContentsRewardPopup(KQ_StageType eType)
    {
        ClosePopup(ref m_vContentsRewardPopupCtrl);
        m_vContentsRewardPopupCtrl = AddPopup<KQ_ContentsRewardPopupCtrl>(KQ_Constant.m_strContentsRewardPopupUI);
        m_vContentsRewardPopupCtrl.OrNull()?.InitCtrl(eType);
    }

    /// <summary>For where there is no forum.</summary>
    public void ResetRightButtonGroupByCountry()
    {
        Show(btn_cafe, false);
        Show(btn_event, false);
    }

    private static bool AwaitsTutorial(KQ_TutorialTYPE eType) => KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)eType];

    /// <summary>One sign stands on the content's button, the other in its place while the row is folded.</summary>
    private void ShowOpen(KQ_SquareUIGroupType eOnButton, KQ_SquareUIGroupType eWhileFolded, bool bOpen)
    {
        Show(eOnButton, bOpen);
        Show(eWhileFolded, bOpen && !m_bBottomEnableFlag);
    }

    private void ResetStatusIcons()
    {
        ResetBattleIcon(KQ_AccountCtrl.a_eBattleStatus);
        ResetSubjugateIcon(KQ_AccountCtrl.a_eSubjugateStatus);
        ResetArenaIcon(KQ_AccountCtrl.a_eFreeFightStatus);
    }
}
