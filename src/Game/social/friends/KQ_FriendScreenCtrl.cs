using static Orvane.Game.KQ_FriendScreenTabType;

namespace Orvane.Game;

/// <summary>
/// Tabs of the friend window. Only the last two are used: the requests for friendship, and the list of friends.
/// </summary>
public enum KQ_FriendScreenTabType
{
    kq_invite_sns_friend,
    kq_sns_friend,
    kq_invite_game_friend,
    kq_game_friend,
    count,
}

/// <summary>Lists on the tab with requests: received requests, and sent requests.</summary>
public enum KQ_MakeFriendTabType
{
    kq_accept,
    kq_req,
}

/// <summary>Orders in which the player can sort their friends.</summary>
public enum KQ_FriendListSortType
{
    date,
    name,
    level,
    count,
}

/// <summary>Says which list a button belongs to: the friends, or the requests and recommendations.</summary>
public enum KQ_FriendViewType
{
    friendlist,
    management,
}

/// <summary>
/// The town's window with friends, requests for friendship, and recommended players. The methods that handle the
/// replies to friend calls fill it.
/// </summary>
public partial class KQ_FriendScreenCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Buttons of the tabs. The index is a <see cref="KQ_FriendScreenTabType"/>.</summary>
    [Needed]
    public Button[] m_vSelectTabMenuButton = [];

    /// <summary>Contents of the tabs, in the same order.</summary>
    [Needed]
    public SceneObject[] m_vSelectMenu = [];

    [Needed]
    public ListView m_vGameFriendListGrid = null!;

    [Needed]
    public Label m_vGameFriendListFriendCountLabel = null!;

    /// <summary>Button that sends a friendship point to all friends.</summary>
    [Needed]
    public Button m_vGiftAll = null!;

    /// <summary>The player's own friendship points. Each point that they send also brings them some.</summary>
    [Needed]
    public Label m_vFriendshipLabel = null!;

    /// <summary>Buttons that sort the friends. The index is a <see cref="KQ_FriendListSortType"/>.</summary>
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

    /// <summary>
    /// Buttons for the received and the sent requests. The index is a <see cref="KQ_MakeFriendTabType"/>.
    /// </summary>
    [Needed]
    public Button[] m_vMakeGameFriendTabTypeSprite = [];

    /// <summary>
    /// Mark on the tab with the requests. Shown if a new request was marked on the town's friend button.
    /// </summary>
    public SceneObject? m_vNewRequestMark;

    // The three lists. Each is null while it is loading, so that it does not look empty.
    private List<KQ_FriendRequestResponse>? m_vFriendItemList;
    private List<KQ_FriendRequestResponse>? m_vSentFriendItemList;
    private List<KQ_FriendRequestResponse>? m_vRecommendationFriendList;
    private KQ_FriendListSortType m_eCompareType;
    private KQ_FriendScreenTabType m_iCurrentTab;

    // Value of Account.a_iFriendNews when the lists were loaded.
    private int m_iLoadedNews;

    [NotContent]
    public Callback? a_vCloseDelegate { get; set; }

    /// <summary>
    /// True while recommended players or a search result are shown. They then stay when the requests are loaded again.
    /// </summary>
    public bool a_bWaitTabCheck => m_vRecommendationFriendList != null;

    /// <summary>Says whether the received or the sent requests are shown.</summary>
    public KQ_MakeFriendTabType a_eMakeFriendTab { get; private set; }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iFriendshipPoint);
        hash.Add(Account.a_iFriendNews);
        hash.Add((long)a_eMakeFriendTab);
        hash.Add((long)m_eCompareType);
        AddPlayers(ref hash, m_vFriendItemList);
        AddPlayers(ref hash, m_vSentFriendItemList);
        AddPlayers(ref hash, m_vRecommendationFriendList);
    }

    /// <summary>Shows all lists again, and loads them if other players have changed them.</summary>
    public void Redraw()
    {
        UpdateMenuInfo();
        UpdateReceiveFriendInfo();
        if (m_iLoadedNews != Account.a_iFriendNews)
            ReloadLists();
    }

    /// <summary>Shows the tab with the friends.</summary>
    public void UpdateMenuInfo()
    {
        var vSorted = m_vFriendItemList?.Order(Comparer<KQ_FriendRequestResponse>.Create(CompareFriend));
        var iCount = m_vFriendItemList?.Count ?? 0;
        ShowPlayers(m_vGameFriendListGrid, vSorted, KQ_FriendMenuType.MENU_FRIEND);
        ResetFormatKEY(
            m_vGameFriendListFriendCountLabel,
            "text_key_friend_max_count",
            iCount,
            KQ_AccountCtrl.MaxFriends
        );
        bool bCanGift = m_vFriendItemList?.Exists(vFriend => !vFriend.CoolsDown) == true;
        m_vGiftAll.Restyle(bCanGift ? "primary" : "barred");
        ResetWealth(m_vFriendshipLabel, Account.a_iFriendshipPoint);
    }

    /// <summary>Shows the tab with requests on the left and recommended players on the right.</summary>
    public void UpdateReceiveFriendInfo()
    {
        ShowPlayers(
            m_vMakeGameFriendRightGrid,
            m_vRecommendationFriendList,
            KQ_FriendMenuType.MENU_INVITE_FRIEND_RIGHT
        );

        // The list has the sent requests, or the received ones while their tab is selected.
        var vRequests = m_vSentFriendItemList;
        var bAreReceived = a_eMakeFriendTab == KQ_MakeFriendTabType.kq_accept;
        ShowPlayers(
            m_vMakeGameFriendLeftGrid,
            vRequests,
            bAreReceived
                ? KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_ACCEPT
                : KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_REQ
        );
        int iRequests = vRequests?.Count ?? 0;
        ResetFormatKEY(m_vMakeGameFriendCountLabel, "text_key_friend_max_count", iRequests, KQ_AccountCtrl.MaxFriends);
    }

    public void OnClose() => ExecDelegate(a_vCloseDelegate);

    /// <summary>
    /// Selects the tab with the friends. If it is selected already, its list is loaded only if incomplete.
    /// </summary>
    public void OnClickGameFriendList()
    {
        var bIsNewTab = SelectTabSetting(kq_game_friend);
        if (bIsNewTab || !IsLoaded(m_vFriendItemList))
            Account.Start(Account.DoAPI_LOAD_FRIEND_GAME(onFinish: null, vResponse: null));
    }

    /// <summary>
    /// Selects the tab with the requests. If it is selected already, its list is loaded only if incomplete.
    /// </summary>
    public void OnClickInviteGameFriend()
    {
        var bIsNewTab = SelectTabSetting(kq_invite_game_friend);
        if (!bIsNewTab && IsLoaded(m_vSentFriendItemList))
            return;

        m_vNewRequestMark.OrNull()?.SetActive(false);
        LoadRequests(KQ_MakeFriendTabType.kq_accept);
    }

    public void OnClickInviteSnsFriend() => SelectTabSetting(kq_invite_sns_friend);

    public void OnClickSnsFrieendList() => SelectTabSetting(kq_sns_friend);

    public void OnClickAcceptWaitButton() => ShowReqAckList(KQ_MakeFriendTabType.kq_accept);

    public void OnClickReqWaitButton() => ShowReqAckList(KQ_MakeFriendTabType.kq_req);

    public void OnClickSortTimeButton() => SortFriend(KQ_FriendListSortType.date);

    public void OnClickSortNameButton() => SortFriend(KQ_FriendListSortType.name);

    public void OnClickSortLevelButton() => SortFriend(KQ_FriendListSortType.level);

    public void FindSearchFriend()
    {
        var hasStarted = Account.StartPlayerSearch(m_vMakeGameFriendInput.Text);
        if (hasStarted)
            m_vMakeGameFriendInput.Text = "";
    }

    /// <summary>Selects a tab and clears all lists. Returns false if the tab is selected already.</summary>
    public bool SelectTabSetting(KQ_FriendScreenTabType eTab)
    {
        if (eTab == m_iCurrentTab)
            return false;

        m_iCurrentTab = eTab;
        for (var i = 0; i < m_vSelectTabMenuButton.Length; i++)
        {
            var bIsSelected = i == (int)eTab;
            m_vSelectTabMenuButton[i].Chosen = bIsSelected;
            m_vSelectMenu[i].SetActive(bIsSelected);
        }

        ClearFriendItemList();
        return true;
    }

    public void ClearFriendItemList()
    {
        m_vFriendItemList = null;
        m_vSentFriendItemList = null;
        m_vRecommendationFriendList = null;
    }

    /// <summary>Shows the received or the sent requests.</summary>
    public void ShowReqAckList(KQ_MakeFriendTabType eType)
    {
        if (eType != a_eMakeFriendTab || !IsLoaded(m_vSentFriendItemList))
            LoadRequests(eType);
    }

    /// <summary>Sorts the friends and scrolls to the first one.</summary>
    public void SortFriend(KQ_FriendListSortType eType)
    {
        m_eCompareType = eType;
        for (var i = 0; i < m_vSortButtons.Length; i++)
            m_vSortButtons[i].Chosen = i == (int)eType;

        m_vGameFriendListGrid.Scroll.ResetToStart();
    }

    /// <summary>Compares two friends by the selected order: last login, name, or level from high to low.</summary>
    public int CompareFriend(KQ_FriendRequestResponse vFirst, KQ_FriendRequestResponse vSecond) =>
        m_eCompareType switch
        {
            KQ_FriendListSortType.date => vFirst.a_iLoginDate.CompareTo(vSecond.a_iLoginDate),
            KQ_FriendListSortType.name => string.Compare(
                vFirst.a_strUserName,
                vSecond.a_strUserName,
                StringComparison.OrdinalIgnoreCase
            ),
            _ => vSecond.Level.CompareTo(vFirst.Level),
        };

    public void UpdateFriendList(IEnumerable<KQ_FriendRequestResponse> vFriends) => m_vFriendItemList = [.. vFriends];

    /// <summary>Sets the listed requests. Players in this list are removed from the recommended players.</summary>
    public void UpdateSentFriendList(IEnumerable<KQ_FriendRequestResponse> vRequests)
    {
        m_vSentFriendItemList = [.. vRequests];
        foreach (var vRequest in m_vSentFriendItemList)
            RemovePlayer(m_vRecommendationFriendList, vRequest);
    }

    public void UpdateRecommendationFriendList(IEnumerable<KQ_FriendRequestResponse> vPlayers) =>
        m_vRecommendationFriendList = [.. vPlayers];

    /// <summary>Shows the player whom a search has found instead of the recommended players.</summary>
    public void UpdateFindFriendResult(KQ_FriendRequestResponse vHit) => UpdateRecommendationFriendList([vHit]);

    /// <summary>Sets the hero of a listed player after it has been loaded.</summary>
    public void UpdateCharacterInfo(long lAccountNo, long lExp, KQ_ClassType eClass) =>
        FindFriend(lAccountNo)?.CanUpdateTailInfo(lAccountNo, lExp, eClass);

    /// <summary>Finds a player in any of the lists.</summary>
    public KQ_FriendRequestResponse? FindFriend(long lAccountNo) =>
        new[] { m_vSentFriendItemList, m_vRecommendationFriendList, m_vFriendItemList }
            .SelectMany(vList => vList ?? [])
            .FirstOrDefault(vPlayer => vPlayer.a_lUserID == lAccountNo);

    /// <summary>Opens the window on the list of friends.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        m_iLoadedNews = Account.a_iFriendNews;
        m_vNewRequestMark.OrNull()?.SetActive(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        OnClickGameFriendList();
        SortFriend(KQ_FriendListSortType.date);
        Redraw();

        // Removes the mark from the town's friend button, because the player is looking now.
        KQ_UIBase.a_vCurrentUI.OrNull()?.RightTopNotify(KQ_RightTopNotify.friend, bNotify: false);
    }

    /// <summary>Fills a list. Its text for an empty list is hidden while the players are still loading.</summary>
    /// <param name="vPlayers">The players, or null while they are loading.</param>
    private static void ShowPlayers(
        ListView vList,
        IEnumerable<KQ_FriendRequestResponse>? vPlayers,
        KQ_FriendMenuType eMenu
    )
    {
        vList.Show(vPlayers ?? [], (KQ_FriendItemCtrl vRow, KQ_FriendRequestResponse vPlayer) =>
        {
            vRow.ButtonSetting(eMenu);
            vRow.UpdateInfo(vPlayer, vAction: null);
        });

        var bIsLoaded = vPlayers != null;
        vList.Empty.OrNull()?.Owner.SetActive(bIsLoaded && vList.Count == 0);
    }

    /// <summary>
    /// Returns true if a list has been loaded with all heroes. The heroes are loaded by a second call, which can fail.
    /// </summary>
    private static bool IsLoaded(List<KQ_FriendRequestResponse>? vPlayers) =>
        vPlayers?.TrueForAll(vPlayer => vPlayer.a_eClassType != KQ_ClassType.none) == true;

    private static void AddPlayers(ref StateHash vHash, List<KQ_FriendRequestResponse>? vPlayers)
    {
        const int iIsLoading = -1;

        // A list that is loading looks different from an empty list.
        vHash.Add(vPlayers?.Count ?? iIsLoading);
        for (var i = 0; i < vPlayers?.Count; i++)
            vPlayers[i].AddShownValues(ref vHash);
    }

    /// <summary>Loads the lists of the selected tab again. The old lists stay until the reply has come.</summary>
    private void ReloadLists()
    {
        // Redraw loads the lists again when a_iFriendNews has changed since.
        m_iLoadedNews = Account.a_iFriendNews;
        if (m_iCurrentTab == kq_game_friend)
        {
            var bHasNewRequest = KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend);
            if (bHasNewRequest)
                m_vNewRequestMark.OrNull()?.SetActive(true);

            Account.Start(Account.DoAPI_LOAD_FRIEND_GAME(onFinish: null, vResponse: null));
        }
        else
        {
            Account.Start(Account.DoAPI_LOAD_FRIEND_INVITE(onFinish: null));
        }

        KQ_UIBase.a_vCurrentUI.OrNull()?.RightTopNotify(KQ_RightTopNotify.friend, bNotify: false);
    }

    private void LoadRequests(KQ_MakeFriendTabType eType)
    {
        m_vSentFriendItemList = null;
        UpdateMakeFriendTabType(eType);
        Account.Start(Account.DoAPI_LOAD_FRIEND_INVITE(onFinish: null));
    }

    /// <summary>Selects the received or the sent requests.</summary>
    private void UpdateMakeFriendTabType(KQ_MakeFriendTabType eType)
    {
        a_eMakeFriendTab = eType;
        for (var i = 0; i < m_vMakeGameFriendTabTypeSprite.Length; i++)
            m_vMakeGameFriendTabTypeSprite[i].Chosen = i == (int)eType;

        var bReceived = eType == KQ_MakeFriendTabType.kq_accept;
        ResetFormatKEY(m_vMakeGameFriendActionLabel, bReceived ? "text_key_accept_wait" : "text_key_send_wait");
    }
}
