namespace Orvane.Game;

/// <summary>One stand of the room, with the board under it.</summary>
public class KQ_RealTimeRaidPrepareSlot : KQ_SimpleComp
{
    /// <summary>Where the figure stands.</summary>
    public SceneObject? m_CharSLOT;

    [Needed]
    public SceneObject m_Board = null!,
        m_HostSet = null!,
        m_AutoSet = null!,
        m_InviteSet = null!,
        m_GuestSet = null!;

    [Needed]
    public Label? m_GuestLabel,
        m_LevelLabel,
        m_NickNameLabel,
        m_APValueLabel,
        m_DPValueLabel;

    private byte m_btHostNo;

    public KQ_CharacterCtrl? a_vCharacterCTRL { get; private set; }

    /// <summary>For whom it is kept while he is on his way.</summary>
    public CS_GUESTCOMING_ACK? a_vGuest { get; private set; }

    public bool a_bTaken => a_vCharacterCTRL.Exists() || a_vGuest != null;

    /// <summary>The host's seat.</summary>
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

    public void ResetInfo(KQ_CharacterCtrl? vChar)
    {
        if (vChar.OrNull()?.a_vCharacterDB is not { } vRecord)
            return;
        Show(vChar, KQ_RealTimeRoomType.count);
        FigureRotator.PlaceFigure(vChar, m_CharSLOT);
        ResetFormatKEY(m_LevelLabel, "text_key_ui_format_level", vRecord.a_iLevel);
        ResetFormatKEY(m_NickNameLabel, m_strValueKEY, ColourTags.Escape(vChar!.m_strNickName));
        ResetWealth(m_APValueLabel, vRecord.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_DPValueLabel, vRecord.GetSTAT(KQ_StatType.DP));
    }

    public void Await(CS_GUESTCOMING_ACK vGuest)
    {
        Show(null, KQ_RealTimeRoomType.count);
        a_vGuest = vGuest;
        m_GuestSet.SetActive(true);
        ResetFormatKEY(m_GuestLabel, "text_key_chat_notice_player_coming", ColourTags.Escape(vGuest.strName));
    }

    public void Clear(KQ_RealTimeRoomType eRoom) => Show(null, eRoom);

    private void Show(KQ_CharacterCtrl? vChar, KQ_RealTimeRoomType eMark)
    {
        (a_vCharacterCTRL, a_vGuest) = (vChar, null);
        m_GuestSet.SetActive(false);
        m_Board.SetActive(vChar.Exists());
        m_HostSet.SetActive(isHost);
        m_AutoSet.SetActive(eMark == KQ_RealTimeRoomType.auto);
        m_InviteSet.SetActive(eMark == KQ_RealTimeRoomType.invite);
    }
}

/// <summary>Those who can be invited into the room: friends, mercenaries and the guild.</summary>
public class KQ_RealTimeRaidInviteCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>By <see cref="KQ_TabType"/>.</summary>
    public Button[] m_vTabBTNs = [];

    [Needed]
    public ListView m_vList = null!;

    private readonly HashSet<long> m_vInvited = [];

    private KQ_TabType m_eTabType;

    public enum KQ_TabType
    {
        friend,
        mercenary,
        guild,
        count,
    }

    public static KQ_MercenaryType GetMercenaryType(KQ_TabType eTab) =>
        eTab switch
        {
            KQ_TabType.friend => KQ_MercenaryType.Friend,
            KQ_TabType.mercenary => KQ_MercenaryType.Public,
            KQ_TabType.guild => KQ_MercenaryType.Guild,
            _ => KQ_MercenaryType.None,
        };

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
        Show([]);
        Redraw();
    }

    /// <summary>Whoever has just become a friend can be invited at once.</summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iFriendNews);
        hash.AddTownRefreshTime();
    }

    public void Redraw() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_INVITELIST_REQ(GetMercenaryType(m_eTabType));

    /// <summary>A late answer for another tab is dropped.</summary>
    public virtual void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG)
    {
        if (vMSG.btType != (int)GetMercenaryType(m_eTabType))
            return;
        var (vInTown, iLimit) = (KQ_InviteListData.AllOf(vMSG), (int)KQ_FormulaData.GetRealTimeRaidUseLimitLevel());
        Show(vInTown.FindAll(vOne => vOne.a_iLevel >= iLimit));
        ResetFormatKEY(
            m_vList.Empty,
            vInTown.Count > 0 ? "text_key_raid_too_low_in_town" : "text_key_raid_nobody_in_town",
            iLimit
        );
    }

    public void OnPopupClose() => CurrentScreen?.DestroyUI(Owner);

    private void Show(List<KQ_InviteListData> vPlayers) =>
        m_vList.Show(vPlayers, (KQ_RealTimeRaidInviteItemCtrl vRow, KQ_InviteListData vOne) =>
            vRow.ResetCTRL(vOne, m_vInvited)
        );
}

/// <summary>One player who can be invited into the room.</summary>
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

    /// <param name="vInvited">The list's own: whom it has invited so far.</param>
    public void ResetCTRL(KQ_InviteListData vData, HashSet<long> vInvited)
    {
        (m_vInviteDATA, m_vInvited) = (vData, vInvited);
        ShowPlayer(m_vClassICON, m_vLevel, m_vNickName, vData.a_eClassType, vData.a_iLevel, vData.a_strName);
        ResetCategory();
    }

    public void OnButtonDetailInfo() =>
        CurrentScreen?.RequestDetailInfo(m_vInviteDATA.a_lAccNo, m_vInviteDATA.a_iGameDB, m_vInviteDATA.a_strName);

    public void OnButtonInvite()
    {
        if (CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;
        vRoom.SendCS_FRIENDINVITE_REQ(m_vInviteDATA.a_lAccNo);
        m_vInvited.Add(m_vInviteDATA.a_lAccNo);
        ResetCategory();
    }

    private void ResetCategory() =>
        ResetFormatKEY(
            m_vItemCategory,
            m_vInvited.Contains(m_vInviteDATA.a_lAccNo) ? "text_key_raid_invited" : m_vInviteDATA.GetMercenaryText()
        );
}

/// <summary>Counts down to the raid. What happens then is bound to its timer.</summary>
public class KQ_RealTimeRaidStartCounterCtrl : KQ_Component
{
    [Needed]
    public KQ_TimerCtrl m_vTimerCtrl = null!;

    [Needed]
    public Sprite m_vCountNumber = null!;

    /// <summary>Played with every new number.</summary>
    public Tween? m_vBeat;

    private int m_iShown;

    public void ResetCTRL(float fSeconds)
    {
        m_vTimerCtrl.a_vTimer.a_fTime = fSeconds;
        Owner.SetActive(true);
        m_vTimerCtrl.ResetTimer();
        Show((int)fSeconds);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vTimerCtrl.a_vTimer.a_fRemainTime is > 0 and var fLeft)
            Show((int)MathF.Ceiling(fLeft));
    }

    private void Show(int iSeconds)
    {
        if (iSeconds == m_iShown)
            return;
        m_vCountNumber.SpriteName = $"num_{Math.Min(m_iShown = iSeconds, 9)}";
        m_vBeat.OrNull()?.Restart();
        Sounds.Play("ui_count");
    }
}

/// <summary>Holds the raid back until all have arrived, and then counts them in.</summary>
public class KQ_RealTimeRaidReadyCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_TimerCtrl m_vWaitTimer = null!,
        m_vStartTimer = null!;

    [Needed]
    public LocalizedLabel? m_vTITLE;

    /// <summary>While it waits, and while it starts.</summary>
    [TextKey]
    public string[] m_vTITLEKEYs = [];

    public void ResetCTRL(float fRemainTime)
    {
        if (m_vStartTimer.Owner.Active)
            return;
        HoldBack(true);
        ResetLocalizeKEY(m_vTITLE, m_vTITLEKEYs[0]);
        m_vWaitTimer.a_vTimer.a_fTime = fRemainTime;
        m_vWaitTimer.ResetTimer();
    }

    public void OnChangeMode()
    {
        m_vWaitTimer.Owner.SetActive(false);
        m_vStartTimer.Owner.SetActive(true);
        ResetLocalizeKEY(m_vTITLE, m_vTITLEKEYs[1]);
    }

    public void OnRealTimeRaidStart()
    {
        HoldBack(false);
        KQ_GameMGR.a_fRealTimeRaidStartOldTime = 0;
    }

    /// <summary>Nobody can pause what has not begun, so there is no button for it either.</summary>
    private static void HoldBack(bool bHeld)
    {
        Stage?.SetGamePause(bHeld, true);
        Stage?.a_vGamePanel.OrNull()?.m_vPauseButton.OrNull()?.SetActive(!bHeld);
    }
}
