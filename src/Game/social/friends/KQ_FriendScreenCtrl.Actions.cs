namespace Orvane.Game;

// What the player can do with others in the friend window: ask for friendship, send points, and open profiles.
public partial class KQ_FriendScreenCtrl
{
    /// <summary>Sends a friendship point to all friends who can get one now.</summary>
    public void OnClickSendAllButton()
    {
        var vFriends = m_vFriendItemList?.FindAll(vFriend => !vFriend.CoolsDown) ?? [];
        if (vFriends.Count > 0)
            SendAllFriendShipPoint(vFriends);
        else
            Town.OrNull()?.ShowBriefMessage(Localization.Get("text_key_ui_can_use_send_friendship"));
    }

    /// <summary>Sends a request for friendship, or accepts, refuses or withdraws one.</summary>
    public void SendFriendRequestAction(KQ_FriendItemEventAction eAction, KQ_FriendRequestResponse vPlayer)
    {
        var onFinish = OnListChanged(KQ_FriendViewType.management, eAction, vPlayer);
        Town.OrNull()
            ?.StartWithInputLocked(Account.DoAPI_FRIENDINVITE_GAME((byte)eAction, vPlayer.a_lUserID, onFinish));
    }

    /// <summary>Refuses a received request, or withdraws a sent one.</summary>
    public void StartNegativeFriend(KQ_FriendRequestResponse vPlayer) =>
        SendFriendRequestAction(KQ_FriendItemEventAction.Refuse, vPlayer);

    /// <summary>Ends a friendship.</summary>
    public void StartDeleteFriend(KQ_FriendRequestResponse vPlayer) =>
        Town.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_FRIEND(
                    KQ_AccountCtrl.EndFriendship,
                    btType: 0,
                    vPlayer.a_lUserID,
                    btFriendType: 0,
                    strFriendSnsID: "",
                    onResponse: OnListChanged(KQ_FriendViewType.friendlist, KQ_FriendItemEventAction.Refuse, vPlayer),
                    onFinish: null
                )
            );

    /// <summary>Updates the lists after the service has accepted what the player did.</summary>
    /// <param name="bDeleteOnly">
    /// True if the player is only removed from lists, because there is no new request that waits for an answer.
    /// </param>
    public void UpdateFriendItem(
        KQ_FriendViewType eView,
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer,
        bool bDeleteOnly
    )
    {
        if (eView == KQ_FriendViewType.friendlist)
            RemovePlayer(m_vFriendItemList, vPlayer);
        else
            UpdateManagementLIST(eAction, vPlayer, bDeleteOnly);

        if (eAction != KQ_FriendItemEventAction.Refuse)
            Sounds.Play("ui_notice");
    }

    /// <summary>
    /// Sends a friendship point to each of the friends. The calls run on the account, so that they continue if the
    /// player closes the window.
    /// </summary>
    public void SendAllFriendShipPoint(IEnumerable<KQ_FriendRequestResponse> vFriends)
    {
        // IsFriendshipSend is true while a point is on its way. The friend gets no other one then.
        var vReceivers = vFriends.Where(vFriend => !vFriend.IsFriendshipSend).ToList();
        foreach (var vFriend in vReceivers)
            vFriend.IsFriendshipSend = true;

        Account.Start(SendPoints(vReceivers));
    }

    /// <summary>Loads a player's hero and then shows their profile.</summary>
    public void ShowProfile(KQ_FriendRequestResponse vPlayer)
    {
        var onLoaded = CreateEventDelegate(
            this,
            nameof(DoFriendDetailInfo),
            [.. KQ_AccountCtrl.HeroToLoad, vPlayer.a_strUserName]
        );
        Account.Start(Account.DoAPI_FRIENDDETAILINFO(vPlayer.a_lUserID, vPlayer.a_iGameDB, onLoaded));
    }

    /// <summary>Shows a player's profile in place of this window.</summary>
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
                bShowAction: false,
                vHide: Owner
            );

    private static void RemovePlayer(List<KQ_FriendRequestResponse>? vList, KQ_FriendRequestResponse vPlayer) =>
        vList?.RemoveAll(vListed => vListed.a_lUserID == vPlayer.a_lUserID);

    /// <summary>
    /// Updates the requests and recommended players after the player has asked for friendship or answered a request. A
    /// new request is added to the sent requests if those are shown.
    /// </summary>
    private void UpdateManagementLIST(
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer,
        bool bDeleteOnly
    )
    {
        RemovePlayer(m_vRecommendationFriendList, vPlayer);
        var bShowsSentRequests = a_eMakeFriendTab != KQ_MakeFriendTabType.kq_accept;
        var bHasAsked = eAction == KQ_FriendItemEventAction.Req;
        if (!bHasAsked || !bShowsSentRequests)
            RemovePlayer(m_vSentFriendItemList, vPlayer);
        else if (!bDeleteOnly)
            m_vSentFriendItemList?.Add(vPlayer);
    }

    /// <summary>Creates the callback that updates the lists. Its last value is set by the reply.</summary>
    private Callback? OnListChanged(
        KQ_FriendViewType eView,
        KQ_FriendItemEventAction eAction,
        KQ_FriendRequestResponse vPlayer
    ) => CreateEventDelegate(this, nameof(UpdateFriendItem), eView, eAction, vPlayer, false);

    /// <summary>Sends one friendship point after the other, and then counts them for the player's missions.</summary>
    private IEnumerator SendPoints(List<KQ_FriendRequestResponse> vFriends)
    {
        var vResults = new SentPoints();
        foreach (var vFriend in vFriends)
        {
            yield return SendPoint(vFriend, vResults);
            vFriend.IsFriendshipSend = false;
        }

        if (vResults.Sent > 0)
            Sounds.Play("ui_coin");

        // The service has counted points that were already sent, but the replies to them may have been lost.
        if (vResults.AlreadySent > 0)
            KQ_MissionMGR.a_inst.LoadProgressWithNextUpdate(KQ_MissionConditionType.friendshippoint_gift);
        if (vResults.Sent > 0 || vResults.AlreadySent > 0)
            yield return MissionUpdate(vResults.Sent);
    }

    /// <summary>Sends a friendship point. The reply adds its result to the others.</summary>
    private static IEnumerator SendPoint(KQ_FriendRequestResponse vFriend, SentPoints vResults)
    {
        // The reply sets the last value: whether the friend had already got a point today.
        const bool bSetByReply = false;
        var onResponse = new Callback(vResults, nameof(SentPoints.Add), vFriend, bSetByReply);

        // The service ignores the types and the text.
        return Account.DoAPI_FRIEND(
            KQ_AccountCtrl.FriendPoint,
            btType: 0,
            vFriend.a_lUserID,
            btFriendType: 0,
            strFriendSnsID: "",
            onResponse,
            onFinish: null
        );
    }

    private IEnumerator MissionUpdate(int iPoints)
    {
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.friendshippoint_gift, iPoints);
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return Account.DoAPI_MISSIONS_UPDATE(onFinish: null);
    }

    /// <summary>Counts the results of several sent friendship points.</summary>
    private sealed class SentPoints
    {
        public int Sent { get; private set; }

        /// <summary>Number of friends who had already got a point today.</summary>
        public int AlreadySent { get; private set; }

        public void Add(KQ_FriendRequestResponse vFriend, bool bAlreadySent)
        {
            vFriend.a_iHeartDate = 0;
            if (bAlreadySent)
                AlreadySent++;
            else
                Sent++;
        }
    }
}
