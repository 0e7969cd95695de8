using static Orvane.Game.KQ_FriendScreenTabType;

namespace Orvane.Game;

public enum KQ_FriendScreenTabType
{
    kq_invite_sns_friend,
    kq_sns_friend,
    kq_invite_game_friend,
    kq_game_friend,
    count,
}

/// <summary>The requests that were received, or those that were sent.</summary>
public enum KQ_MakeFriendTabType
{
    kq_accept,
    kq_req,
}

public enum KQ_FriendListSortType
{
    date,
    name,
    level,
    count,
}

public enum KQ_FriendViewType
{
    friendlist,
    management,
}

/// <summary>
/// The town's window of friends, requests and recommendations. The replies of the friend calls fill it.
/// </summary>
public class KQ_FriendScreenCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>The tabs and their pages, by <see cref="KQ_FriendScreenTabType"/>.</summary>
    [Needed]
    public Button[] m_vSelectTabMenuButton = [];

    [Needed]
    public SceneObject[] m_vSelectMenu = [];

    [Needed]
    public ListView m_vGameFriendListGrid = null!;

    [Needed]
    public Label m_vGameFriendListFriendCountLabel = null!;

    /// <summary>Shown once there is somebody to give to.</summary>
    [Needed]
    public SceneObject m_vGiftAll = null!;

    /// <summary>The player's own points, which grow with every gift.</summary>
    [Needed]
    public Label m_vFriendshipLabel = null!;

    /// <summary>By <see cref="KQ_FriendListSortType"/>.</summary>
    [Needed]
    public Button[] m_vSortButtons = [];

    [Needed]
    public ListView m_vMakeGameFriendLeftGrid = null!;

    [Needed]
    public ListView m_vMakeGameFriendRightGrid = null!;

    [Needed]
    public Label m_vMakeGameFriendCountLabel = null!;

    [Needed]
    public TextField m_vMakeGameFriendInput = null!;

    [Needed]
    public Label m_vMakeGameFriendActionLabel = null!;

    /// <summary>By <see cref="KQ_MakeFriendTabType"/>.</summary>
    [Needed]
    public Button[] m_vMakeGameFriendTabTypeSprite = [];

    /// <summary>On the second tab, for whoever came because of the town's mark.</summary>
    public SceneObject? m_vNews;

    // None until its reply has come, so that no list says "empty" while it loads.
    private List<KQ_FriendRequestResponse>? m_vFriendItemList,
        m_vSentFriendItemList,
        m_vRecommendationFriendList;
    private KQ_FriendListSortType m_eCompareType;
    private KQ_FriendScreenTabType m_iCurrentTab;
    private int m_iNews;

    [NotContent]
    public Callback? a_vCloseDelegate { get; set; }

    /// <summary>
    /// The page shows whom it recommends, or who was found. A load of the requests leaves them there.
    /// </summary>
    public bool a_bWaitTabCheck => m_vRecommendationFriendList != null;

    public KQ_MakeFriendTabType a_eMakeFriendTab { get; private set; }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iFriendshipPoint);
        hash.Add(Account.a_iFriendNews);
        hash.Add((long)a_eMakeFriendTab);
        hash.Add((long)m_eCompareType);
        WatchPlayers(ref hash, m_vFriendItemList);
        WatchPlayers(ref hash, m_vSentFriendItemList);
        WatchPlayers(ref hash, m_vRecommendationFriendList);
    }

    public void Redraw()
    {
        UpdateMenuInfo();
        UpdateReceiveFriendInfo();
        if (m_iNews != Account.a_iFriendNews)
            LoadNews();
    }

    public void UpdateMenuInfo()
    {
        var vSorted = m_vFriendItemList?.Order(Comparer<KQ_FriendRequestResponse>.Create(CompareFriend));
        Draw(m_vGameFriendListGrid, vSorted, KQ_FriendMenuType.MENU_FRIEND);
        ResetFormatKEY(m_vGameFriendListFriendCountLabel, "text_key_friend_max_count", m_vFriendItemList?.Count ?? 0);
        m_vGiftAll.SetActive(m_vFriendItemList?.Count > 0);
        ResetWealth(m_vFriendshipLabel, Account.a_iFriendshipPoint);
    }

    /// <summary>The page of requests and recommendations.</summary>
    public void UpdateReceiveFriendInfo()
    {
        var bReceived = a_eMakeFriendTab == KQ_MakeFriendTabType.kq_accept;
        Draw(m_vMakeGameFriendRightGrid, m_vRecommendationFriendList, KQ_FriendMenuType.MENU_INVITE_FRIEND_RIGHT);
        Draw(
            m_vMakeGameFriendLeftGrid,
            m_vSentFriendItemList,
            bReceived ? KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_ACCEPT : KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_REQ
        );
        ResetFormatKEY(m_vMakeGameFriendCountLabel, "text_key_friend_max_count", m_vSentFriendItemList?.Count ?? 0);
    }

    public void OnClose() => ExecDelegate(a_vCloseDelegate);

    public void OnClickGameFriendList()
    {
        if (SelectTabSetting(kq_game_friend) || !IsLoaded(m_vFriendItemList))
            Account.Start(Account.DoAPI_LOAD_FRIEND_GAME(null, null));
    }

    public void OnClickInviteGameFriend()
    {
        if (!SelectTabSetting(kq_invite_game_friend) && IsLoaded(m_vSentFriendItemList))
            return;
        m_vNews.OrNull()?.SetActive(false);
        LoadRequests(KQ_MakeFriendTabType.kq_accept);
    }

    public void OnClickInviteSnsFriend() => SelectTabSetting(kq_invite_sns_friend);

    public void OnClickSnsFrieendList() => SelectTabSetting(kq_sns_friend);

    public void OnClickAcceptWaitButton() => ShowReqAckList(KQ_MakeFriendTabType.kq_accept);

    public void OnClickReqWaitButton() => ShowReqAckList(KQ_MakeFriendTabType.kq_req);

    public void OnClickSortTimeButton() => SortFriend(KQ_FriendListSortType.date);

    public void OnClickSortNameButton() => SortFriend(KQ_FriendListSortType.name);

    public void OnClickSortLevelButton() => SortFriend(KQ_FriendListSortType.level);

    public void FindSearchFriend() => Account.FindPlayer(m_vMakeGameFriendInput);

    public void OnClickSendAllButton()
    {
        if (m_vFriendItemList?.FindAll(vFriend => !vFriend.CoolsDown) is { Count: > 0 } vDue)
            SendAllFriendShipPoint(vDue);
        else
            Town.OrNull()?.ShowBriefMessage(Localization.Get("text_key_ui_can_use_send_friendship"));
    }

    /// <summary>False when that tab is shown already.</summary>
    public bool SelectTabSetting(KQ_FriendScreenTabType eTab)
    {
        if (eTab == m_iCurrentTab)
            return false;

        m_iCurrentTab = eTab;
        foreach (var (iTab, vTab) in m_vSelectTabMenuButton.Index())
            m_vSelectMenu[iTab].SetActive(vTab.Chosen = iTab == (int)eTab);
        ClearFriendItemList();
        return true;
    }

    public void ClearFriendItemList() => m_vFriendItemList = m_vSentFriendItemList = m_vRecommendationFriendList = null;

    public void ShowReqAckList(KQ_MakeFriendTabType eType)
    {
        if (eType != a_eMakeFriendTab || !IsLoaded(m_vSentFriendItemList))
            LoadRequests(eType);
    }

    public void SortFriend(KQ_FriendListSortType eType)
    {
        m_eCompareType = eType;
        foreach (var (iType, vButton) in m_vSortButtons.Index())
            vButton.Chosen = iType == (int)eType;
        m_vGameFriendListGrid.Scroll.ResetToStart();
    }

    public int CompareFriend(KQ_FriendRequestResponse vOne, KQ_FriendRequestResponse vOther) =>
        m_eCompareType switch
        {
            KQ_FriendListSortType.date => vOne.a_iLoginDate.CompareTo(vOther.a_iLoginDate),
            KQ_FriendListSortType.name => string.Compare(
                vOne.a_strUserName,
                vOther.a_strUserName,
                StringComparison.OrdinalIgnoreCase
            ),
            _ => vOther.Level.CompareTo(vOne.Level),
        };

    public void UpdateFriendList(IEnumerable<KQ_FriendRequestResponse> vFriends) => m_vFriendItemList = [.. vFriends];

    /// <summary>Who is listed here is no longer recommended beside it.</summary>
    public void UpdateSentFriendList(IEnumerable<KQ_FriendRequestResponse> vRequests)
    {
        m_vSentFriendItemList = [.. vRequests];
        m_vSentFriendItemList.ForEach(vRequest => Remove(m_vRecommendationFriendList, vRequest));
    }

    public void UpdateRecommendationFriendList(IEnumerable<KQ_FriendRequestResponse> vPlayers) =>
        m_vRecommendationFriendList = [.. vPlayers];

    public void UpdateFindFriendResult(KQ_FriendRequestResponse vHit) => UpdateRecommendationFriendList([vHit]);

    public void UpdateCharacterInfo(long lAccountNo, long lExp, KQ_ClassType eClass) =>
        FindFriend(lAccountNo)?.CanUpdateTailInfo(lAccountNo, lExp, eClass);

    public KQ_FriendRequestResponse? FindFriend(long lAccountNo) =>
        new[] { m_vSentFriendItemList, m_vRecommendationFriendList, m_vFriendItemList }
            .SelectMany(vList => vList ?? [])
            .FirstOrDefault(vPlayer => vPlayer.a_lUserID == lAccountNo);

    /// <summary>Asks for a friendship, accepts or refuses one.</summary>
    public void Answer(KQ_FriendItemEventAction eAction, KQ_FriendRequestResponse vPlayer) =>
        Town.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_FRIENDINVITE_GAME(
                    (byte)eAction,
                    vPlayer.a_lUserID,
                    Completion(KQ_FriendViewType.management, eAction, vPlayer)
                )
            );

    public void StartNegativeFriend(KQ_FriendRequestResponse vPlayer) =>
        Answer(KQ_FriendItemEventAction.Refuse, vPlayer);

    public void StartDeleteFriend(KQ_FriendRequestResponse vPlayer) =>
        Town.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_FRIEND(
                    KQ_AccountCtrl.FriendDelete,
                    0,
                    vPlayer.a_lUserID,
                    0,
                    "",
                    Completion(KQ_FriendViewType.friendlist, KQ_FriendItemEventAction.Refuse, vPlayer),
                    null
                )
            );

    /// <param name="bDeleteOnly">No new request is waiting for its answer.</param>
    public void UpdateFriendItem(
        KQ_FriendViewType eView,
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer,
        bool bDeleteOnly
    )
    {
        if (eView == KQ_FriendViewType.friendlist)
            Remove(m_vFriendItemList, vPlayer);
        else
            UpdateManagementLIST(eAction, vPlayer, bDeleteOnly);
        if (eAction != KQ_FriendItemEventAction.Refuse)
            Sounds.Play("ui_notice");
    }

    /// <summary>One call a friend. They run on the account, so that closing the window ends none of them.</summary>
    public void SendAllFriendShipPoint(IEnumerable<KQ_FriendRequestResponse> vFriends)
    {
        var vDue = vFriends.Where(vFriend => !vFriend.IsFriendshipSend).ToList();
        vDue.ForEach(vFriend => vFriend.IsFriendshipSend = true);
        Account.Start(SendPoints(vDue));
    }

    public void ShowProfile(KQ_FriendRequestResponse vPlayer)
    {
        var onLoaded = CreateEventDelegate(
            this,
            nameof(DoFriendDetailInfo),
            null,
            null,
            null,
            null,
            0L,
            (byte)0,
            "",
            -1,
            KQ_GearSetType.none,
            vPlayer.a_strUserName
        );
        Account.Start(Account.DoAPI_FRIENDDETAILINFO(vPlayer.a_lUserID, vPlayer.a_iGameDB, onLoaded));
    }

    public void DoFriendDetailInfo(
        KQ_GearItem?[] vGEARs,
        KQ_CharSkillBase[] vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce[]? vANCIENTs,
        long lEXP,
        byte btClass,
        string strGuildName,
        int iGuildSymbolID,
        KQ_GearSetType eGearSet,
        string strName
    ) =>
        Town.OrNull()
            ?.ShowUserInfo(
                vGEARs,
                vSKILLs,
                vCOSTUMEs,
                vANCIENTs,
                lEXP,
                strName,
                strGuildName,
                iGuildSymbolID,
                eGearSet,
                (KQ_ClassType)btClass,
                KQ_MenuStyle.FriendInfoClose,
                false,
                Owner
            );

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iNews = Account.a_iFriendNews;
        m_vNews.OrNull()?.SetActive(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        OnClickGameFriendList();
        SortFriend(KQ_FriendListSortType.date);
        Redraw();
        KQ_UIBase.a_vCurrentUI.OrNull()?.RightTopNotify(KQ_RightTopNotify.friend, false);
    }

    private static void Draw(ListView vList, IEnumerable<KQ_FriendRequestResponse>? vPlayers, KQ_FriendMenuType eMenu)
    {
        vList.Show(vPlayers ?? [], (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vPlayer) =>
        {
            vRow.ButtonSetting(eMenu);
            vRow.UpdateInfo(vPlayer, null);
        });
        vList.Empty.OrNull()?.Owner.SetActive(vPlayers != null && vList.Count == 0);
    }

    // The heroes come with a call of their own, which may have failed.
    private static bool IsLoaded(List<KQ_FriendRequestResponse>? vPlayers) =>
        vPlayers?.TrueForAll(vPlayer => vPlayer.a_eClassType != KQ_ClassType.none) == true;

    // None is not the same as nobody: that list is still loading.
    private static void WatchPlayers(ref StateHash vHash, List<KQ_FriendRequestResponse>? vPlayers)
    {
        vHash.Add(vPlayers?.Count ?? -1);
        for (var i = 0; i < vPlayers?.Count; i++)
            vPlayers[i].Watch(ref vHash);
    }

    private static void Remove(List<KQ_FriendRequestResponse>? vList, KQ_FriendRequestResponse vPlayer) =>
        vList?.RemoveAll(vOne => vOne.a_lUserID == vPlayer.a_lUserID);

    // Whoever has just been asked joins the sent requests, if those are shown.
    private void UpdateManagementLIST(
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer,
        bool bDeleteOnly
    )
    {
        Remove(m_vRecommendationFriendList, vPlayer);
        if (eAction != KQ_FriendItemEventAction.Req || a_eMakeFriendTab == KQ_MakeFriendTabType.kq_accept)
            Remove(m_vSentFriendItemList, vPlayer);
        else if (!bDeleteOnly)
            m_vSentFriendItemList?.Add(vPlayer);
    }

    private Callback? Completion(
        KQ_FriendViewType eView,
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer
    ) => CreateEventDelegate(this, nameof(UpdateFriendItem), eView, eAction, vPlayer, false);

    // What is listed stays until the reply has come.
    private void LoadNews()
    {
        m_iNews = Account.a_iFriendNews;
        if (m_iCurrentTab == kq_game_friend)
        {
            if (KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend))
                m_vNews.OrNull()?.SetActive(true);
            Account.Start(Account.DoAPI_LOAD_FRIEND_GAME(null, null));
        }
        else
        {
            Account.Start(Account.DoAPI_LOAD_FRIEND_INVITE(null));
        }

        KQ_UIBase.a_vCurrentUI.OrNull()?.RightTopNotify(KQ_RightTopNotify.friend, false);
    }

    private void LoadRequests(KQ_MakeFriendTabType eType)
    {
        m_vSentFriendItemList = null;
        UpdateMakeFriendTabType(eType);
        Account.Start(Account.DoAPI_LOAD_FRIEND_INVITE(null));
    }

    private void UpdateMakeFriendTabType(KQ_MakeFriendTabType eType)
    {
        a_eMakeFriendTab = eType;
        foreach (var (iType, vTab) in m_vMakeGameFriendTabTypeSprite.Index())
            vTab.Chosen = iType == (int)eType;
        ResetFormatKEY(
            m_vMakeGameFriendActionLabel,
            eType == KQ_MakeFriendTabType.kq_accept ? "text_key_accept_wait" : "text_key_send_wait"
        );
    }

    private IEnumerator SendPoints(List<KQ_FriendRequestResponse> vFriends)
    {
        var vTally = new PointTally();
        foreach (var vFriend in vFriends)
        {
            var onSent = new Callback(vTally, nameof(PointTally.Count), vFriend, false);
            yield return Account.DoAPI_FRIEND(KQ_AccountCtrl.FriendPoint, 0, vFriend.a_lUserID, 0, "", onSent, null);
            vFriend.IsFriendshipSend = false;
        }

        // A point that had been sent may have been sent by a call whose answer was lost. The service has counted it.
        if (vTally.Refused > 0)
            KQ_MissionMGR.a_inst.RequestUpdate(KQ_MissionConditionType.friendshippoint_gift);
        if (vTally.Accepted > 0)
            Sounds.Play("ui_coin");
        if (vTally.Accepted + vTally.Refused > 0)
            yield return MissionUpdate(vTally.Accepted);
    }

    private IEnumerator MissionUpdate(int iPoints)
    {
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.friendshippoint_gift, iPoints);
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return Account.DoAPI_MISSIONS_UPDATE(null);
    }

    private sealed class PointTally
    {
        public int Accepted { get; private set; }

        public int Refused { get; private set; }

        public void Count(KQ_FriendRequestResponse vFriend, bool bSentBefore)
        {
            vFriend.a_iHeartDate = 0;
            (Accepted, Refused) = bSentBefore ? (Accepted, Refused + 1) : (Accepted + 1, Refused);
        }
    }
}
