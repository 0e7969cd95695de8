namespace Orvane.Game;

/// <summary>Place of a player in the waiting room: the hero, and a board with name, level and values.</summary>
public class KQ_RealTimeRaidPrepareSlot : KQ_SimpleComp
{
    /// <summary>Parent of the hero's figure.</summary>
    public SceneObject? m_CharSLOT;

    [Needed]
    public SceneObject m_Board = null!,
        m_HostSet = null!,
        m_AutoSet = null!,
        m_InviteSet = null!;

    [Needed]
    public Label? m_LevelLabel,
        m_NickNameLabel,
        m_APValueLabel,
        m_DPValueLabel;

    private byte m_btHostNo;

    /// <summary>The hero at this place, or null.</summary>
    public KQ_CharacterCtrl? a_vCharacterCTRL { get; private set; }

    /// <summary>Number of the host's seat. Setting it shows the host's mark if this is the place.</summary>
    [NotContent]
    public byte a_btHostNo
    {
        get => m_btHostNo;
        set
        {
            m_btHostNo = value;
            m_HostSet.SetActive(isHost);
        }
    }

    public bool isHost => a_vCharacterCTRL.OrNull()?.m_btTEAM == m_btHostNo;

    /// <summary>Shows a player's hero at this place.</summary>
    public void ResetInfo(KQ_CharacterCtrl? vChar)
    {
        var vRecord = vChar.OrNull()?.a_vCharacterDB;
        if (vRecord == null)
            return;

        SetState(vChar, eEmptyMark: KQ_RealTimeRoomType.count);
        FigureRotator.PlaceFigure(vChar, m_CharSLOT);
        ResetFormatKEY(m_LevelLabel, "text_key_ui_format_level", vRecord.a_iLevel);
        ResetFormatKEY(m_NickNameLabel, PlainValueKey, ColourTags.Escape(vChar!.m_strNickName));
        ShowStat(m_APValueLabel, vRecord, KQ_StatType.AP);
        ShowStat(m_DPValueLabel, vRecord, KQ_StatType.DP);
    }

    private void ShowStat(Label? vLabel, KQ_CharacterDB vRecord, KQ_StatType eStat) =>
        ResetWealth(vLabel, vRecord.GetSTAT(eStat));

    /// <summary>Makes the place free. It then shows whether anybody can join or only invited players.</summary>
    public void Clear(KQ_RealTimeRoomType eRoom) => SetState(vChar: null, eEmptyMark: eRoom);

    /// <param name="eEmptyMark">The mark of a free place, or "count" for none.</param>
    private void SetState(KQ_CharacterCtrl? vChar, KQ_RealTimeRoomType eEmptyMark)
    {
        a_vCharacterCTRL = vChar;
        m_Board.SetActive(vChar.Exists());
        m_HostSet.SetActive(isHost);
        m_AutoSet.SetActive(eEmptyMark == KQ_RealTimeRoomType.auto);
        m_InviteSet.SetActive(eEmptyMark == KQ_RealTimeRoomType.invite);
    }
}

/// <summary>
/// Popup with the players who can be invited into the waiting room: friends, mercenaries and guild members.
/// </summary>
public class KQ_RealTimeRaidInviteCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Tabs, by <see cref="KQ_TabType"/>.</summary>
    public Button[] m_vTabBTNs = [];

    [Needed]
    public ListView m_vList = null!;

    /// <summary>Account numbers of the players who have been invited from this popup.</summary>
    private readonly HashSet<long> m_vInvited = [];

    private KQ_TabType m_eTabType;

    public enum KQ_TabType
    {
        friend,
        mercenary,
        guild,
        count,
    }

    /// <summary>Returns the group of players that the service lists for a tab.</summary>
    public static KQ_MercenaryType GetMercenaryType(KQ_TabType eTab) =>
        eTab switch
        {
            KQ_TabType.friend => KQ_MercenaryType.Friend,
            KQ_TabType.mercenary => KQ_MercenaryType.Public,
            KQ_TabType.guild => KQ_MercenaryType.Guild,
            _ => KQ_MercenaryType.None,
        };

    /// <summary>Shows the friends. Players without a guild have no tab for guild members.</summary>
    public void ResetCTRL()
    {
        m_vTabBTNs[(int)KQ_TabType.guild].Owner.SetActive(Account.a_vGuildPersonalInfo.a_iGuildNo != 0);
        ChangeTab(KQ_TabType.friend);
    }

    public void OnChangeTab(Button vTab) => ChangeTab((KQ_TabType)Array.IndexOf(m_vTabBTNs, vTab));

    public void ChangeTab(KQ_TabType eTab)
    {
        m_eTabType = eTab;
        foreach (var (i, vTab) in m_vTabBTNs.Index())
            vTab.Chosen = i == (int)eTab;
        ShowPlayers([]);
        Redraw();
    }

    /// <summary>
    /// The list depends on the player's friends, and is updated regularly because players come and go.
    /// </summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iFriendNews);
        hash.AddTownRefreshTime();
    }

    /// <summary>Requests the players of the selected tab.</summary>
    public void Redraw() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_INVITELIST_REQ(GetMercenaryType(m_eTabType));

    /// <summary>Lists the players whose level is high enough. Ignores a late reply for another tab.</summary>
    public virtual void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG)
    {
        if (vMSG.btType != (int)GetMercenaryType(m_eTabType))
            return;

        int iRequiredLevel = (int)KQ_FormulaData.GetRealTimeRaidUseLimitLevel();
        var vInTown = KQ_InviteListData.AllOf(vMSG);
        ShowPlayers(vInTown.FindAll(vPlayer => vPlayer.a_iLevel >= iRequiredLevel));

        string strEmptyKey = vInTown.Count > 0 ? "text_key_raid_too_low_in_town" : "text_key_raid_nobody_in_town";
        ResetFormatKEY(m_vList.Empty, strEmptyKey, iRequiredLevel);
    }

    public void OnPopupClose() => CurrentScreen?.DestroyUI(Owner);

    private void ShowPlayers(List<KQ_InviteListData> vPlayers) =>
        m_vList.Show(vPlayers, (KQ_RealTimeRaidInviteItemCtrl vRow, KQ_InviteListData vPlayer) =>
            vRow.ResetCTRL(vPlayer, m_vInvited)
        );
}

/// <summary>Row of a player who can be invited into the waiting room.</summary>
public class KQ_RealTimeRaidInviteItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vClassICON = null!;

    [Needed]
    public Label? m_vLevel,
        m_vNickName,
        m_vItemCategory;

    private KQ_InviteListData m_vInviteDATA = new();
    private HashSet<long> m_vInvited = [];

    /// <summary>Shows a player.</summary>
    /// <param name="vInvited">Account numbers of the invited players. This row adds to them when its player is
    /// invited.</param>
    public void ResetCTRL(KQ_InviteListData vData, HashSet<long> vInvited)
    {
        m_vInviteDATA = vData;
        m_vInvited = vInvited;
        ShowPlayer(m_vClassICON, m_vLevel, m_vNickName, vData.a_eClassType, vData.a_iLevel, vData.a_strName);
        ResetCategory();
    }

    public void OnButtonDetailInfo() =>
        CurrentScreen?.RequestDetailInfo(m_vInviteDATA.a_lAccNo, m_vInviteDATA.a_iGameDB, m_vInviteDATA.a_strName);

    /// <summary>Invites the player and marks the row.</summary>
    public void OnButtonInvite()
    {
        var vRoom = CheckSession(GROUP_TYPE.GAME_ROOM);
        if (vRoom == null)
            return;

        vRoom.SendCS_FRIENDINVITE_REQ(m_vInviteDATA.a_lAccNo);
        m_vInvited.Add(m_vInviteDATA.a_lAccNo);
        ResetCategory();
    }

    private void ResetCategory()
    {
        bool bIsInvited = m_vInvited.Contains(m_vInviteDATA.a_lAccNo);
        ResetFormatKEY(m_vItemCategory, bIsInvited ? "text_key_raid_invited" : m_vInviteDATA.GetMercenaryText());
    }
}

/// <summary>Countdown in the waiting room. The layout sets what happens when its timer ends.</summary>
public class KQ_RealTimeRaidStartCounterCtrl : KQ_Component
{
    [Needed]
    public KQ_TimerCtrl m_vTimerCtrl = null!;

    [Needed]
    public Sprite m_vCountNumber = null!;

    /// <summary>Animation that is played with each number.</summary>
    public Tween? m_vBeat;

    private int m_iShown;

    /// <summary>Starts the countdown.</summary>
    public void ResetCTRL(float fSeconds)
    {
        m_vTimerCtrl.a_vTimer.a_fTime = fSeconds;
        Owner.SetActive(true);
        m_vTimerCtrl.ResetTimer();
        ShowNumber((int)fSeconds);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        float fRemaining = m_vTimerCtrl.a_vTimer.a_fRemainTime;
        if (fRemaining > 0)
            ShowNumber((int)MathF.Ceiling(fRemaining));
    }

    /// <summary>Shows the remaining seconds and plays a sound, but only when the number has changed.</summary>
    private void ShowNumber(int iSeconds)
    {
        if (iSeconds == m_iShown)
            return;

        m_iShown = iSeconds;

        // There are only pictures of one digit.
        m_vCountNumber.SpriteName = $"num_{Math.Min(iSeconds, 9)}";
        m_vBeat.OrNull()?.Restart();
        Sounds.Play("ui_count");
    }
}

/// <summary>
/// Popup at the start of a live raid. It pauses the stage until all players have arrived, and then counts down to the
/// start.
/// </summary>
public class KQ_RealTimeRaidReadyCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_TimerCtrl m_vWaitTimer = null!,
        m_vStartTimer = null!;

    [Needed]
    public LocalizedLabel? m_vTITLE;

    /// <summary>Text keys of the title: [0] while waiting for players, [1] during the countdown.</summary>
    [TextKey]
    public string[] m_vTITLEKEYs = [];

    /// <summary>Waits for the other players. Does nothing if the countdown has already begun.</summary>
    /// <param name="fRemainTime">Seconds until the countdown begins in any case.</param>
    public void ResetCTRL(float fRemainTime)
    {
        if (m_vStartTimer.Owner.Active)
            return;

        SetPaused(true);
        ResetLocalizeKEY(m_vTITLE, m_vTITLEKEYs[0]);
        m_vWaitTimer.a_vTimer.a_fTime = fRemainTime;
        m_vWaitTimer.ResetTimer();
    }

    /// <summary>Begins the countdown.</summary>
    public void OnChangeMode()
    {
        m_vWaitTimer.Owner.SetActive(false);
        m_vStartTimer.Owner.SetActive(true);
        ResetLocalizeKEY(m_vTITLE, m_vTITLEKEYs[1]);
    }

    /// <summary>Lets the fight begin.</summary>
    public void OnRealTimeRaidStart()
    {
        SetPaused(false);
        KQ_GameMGR.a_fRealTimeRaidStartOldTime = 0;
    }

    /// <summary>
    /// Pauses the stage, and hides the pause button meanwhile, because the player cannot pause it again.
    /// </summary>
    private static void SetPaused(bool bPaused)
    {
        Stage?.SetGamePause(bPaused, bRTRReadyOperation: true);
        Stage?.a_vGamePanel.OrNull()?.m_vPauseButton.OrNull()?.SetActive(!bPaused);
    }
}
