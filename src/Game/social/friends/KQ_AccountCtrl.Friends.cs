using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Game;

// Calls about friends. They are all sent as loads, also those that change something. Updates would be refused while the
// player's bag is full.
public partial class KQ_AccountCtrl
{
    public const int MaxFriends = 30;

    // Actions of "kq_friend".
    public const byte FriendPoint = 0;
    public const byte EndFriendship = 1;

    // Result of all calls that have succeeded.
    private const int Done = 0;

    // Error codes of requests for friendship.
    private const int RequestGone = -1;
    public const int AskedAlready = -100;
    public const int OwnListFull = -101;
    public const int OtherListFull = -102;
    public const int FriendsAlready = -103;

    // Error codes of friendship points and deletions.
    public const int NoFriend = -100;
    public const int PointSentAlready = -101;
    public const int TooManyDeleted = -102;
    public const int TooNewToDelete = -103;

    /// <summary>
    /// Increases when another player has changed the lists of friends and requests. An open friend window then loads
    /// them again.
    /// </summary>
    public int a_iFriendNews { get; set; }

    private static KQ_FriendScreenCtrl? FriendScreen =>
        (KQ_UIBase.a_vCurrentUI as KQ_SquareUI).OrNull()?.a_vFriendScreen;

    /// <summary>Loads the list of friends, and then their heroes.</summary>
    /// <param name="vResponse">Gets an array of <see cref="KQ_FriendInfo"/> after all heroes have been loaded.</param>
    public virtual IEnumerator DoAPI_LOAD_FRIEND_GAME(Callback? onFinish, Callback? vResponse) =>
        LoadThen(STEP.API_LOAD_FRIEND_GAME, onFinish, vResponse);

    /// <summary>Loads the received and sent requests for friendship, and recommended players.</summary>
    public virtual IEnumerator DoAPI_LOAD_FRIEND_INVITE(Callback? onFinish) =>
        LoadThen(STEP.API_LOAD_FRIEND_INVITE, onFinish);

    /// <summary>Asks a player for friendship, or accepts, refuses or withdraws a request.</summary>
    /// <param name="btAction">A <see cref="KQ_FriendItemEventAction"/>. Withdrawing is the same as refusing.</param>
    /// <param name="onFinish">
    /// Runs only while the friend window is open. Its last value becomes true if there is no new request to list.
    /// </param>
    public virtual IEnumerator DoAPI_FRIENDINVITE_GAME(byte btAction, long lFriendNo, Callback? onFinish) =>
        // The handler of the reply runs the callback.
        LoadThen(STEP.API_FRIENDINVITE_GAME, onFinish: null, btAction, lFriendNo, onFinish);

    /// <summary>Sends a friendship point or ends a friendship.</summary>
    /// <param name="btAction"><see cref="FriendPoint"/> or <see cref="EndFriendship"/>.</param>
    /// <param name="onResponse">
    /// Runs after a success, and also if the friend has already got a point today. Then its last value becomes true.
    /// </param>
    public virtual IEnumerator DoAPI_FRIEND(
        byte btAction,
        byte btType,
        long lFriendID,
        byte btFriendType,
        string strFriendSnsID,
        Callback? onResponse,
        Callback? onFinish
    ) =>
        LoadThen(
            STEP.API_FRIEND,
            onFinish,
            btAction,
            btType,
            lFriendID,
            btFriendType,
            Uri.EscapeDataString(strFriendSnsID),
            onResponse
        );

    /// <summary>
    /// Searches for a player by name. The caller must also keep the name in
    /// <see cref="KQ_GameMGR.a_strFindTargetName"/>.
    /// </summary>
    public virtual IEnumerator DoAPI_FRIENDFIND(string strGameDB, string strName, Callback? onFinish) =>
        LoadThen(STEP.API_FRIENDFIND, onFinish, strGameDB, Uri.EscapeDataString(strName));

    public virtual IEnumerator DoAPI_FRIEND_RAID(long lFriendNo, Callback? onFinish) =>
        LoadThen(STEP.API_FRIENDRAID, onFinish, lFriendNo);

    /// <summary>Checks after signing in whether requests for friendship are waiting.</summary>
    public IEnumerator DoAPI_BEFOREHAND_LOAD_FRIEND(SceneObject? vWaitUI) =>
        LoadFromAPI(STEP.API_BEFOREHAND_LOAD_FRIEND, vWaitUI);

    /// <summary>
    /// Searches for a player. Returns false and shows a message if nobody else can have the typed name.
    /// </summary>
    public bool StartPlayerSearch(string strTyped)
    {
        var strName = NameToSearch(strTyped, "text_key_ui_newid_msg");
        if (strName == null)
            return false;

        KQ_GameMGR.a_strFindTargetName = strName;
        Start(DoAPI_FRIENDFIND(m_strGameDB, strName, onFinish: null));
        return true;
    }

    /// <summary>
    /// Returns the name that the player wants to search for. If they have typed nothing or their own name, returns null
    /// and shows a message.
    /// </summary>
    /// <param name="strEmptyKEY">Text key of the message for an empty name.</param>
    public string? NameToSearch(string strTyped, string strEmptyKEY)
    {
        var strName = strTyped.Trim();
        if (strName == "")
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get(strEmptyKEY));
            return null;
        }

        if (strName.Equals(a_strNickName, StringComparison.OrdinalIgnoreCase))
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_cant_find_myname"));
            return null;
        }

        return strName;
    }

    /// <summary>
    /// Loads the heroes of a list of players, with one call for each game database, and then runs the callback. Other
    /// web calls of the account can run at the same time.
    /// </summary>
    /// <param name="vGAMEDBs">Game databases that have the players' heroes.</param>
    /// <param name="onFinish">
    /// Its first argument is an array of players. Each reply adds the loaded heroes to them. If the callback is null,
    /// the heroes are only added to the lists in the friend window.
    /// </param>
    public IEnumerator UpdateFriendInfo(IEnumerable<int> vGAMEDBs, KQ_FriendListRequestType eType, Callback? onFinish)
    {
        // The array is a copy, because the list of players can change during the calls.
        foreach (var iGameDB in vGAMEDBs.Distinct().ToArray())
        {
            yield return LoadHeroes(
                KQ_API.kq_friendcharlist,
                iGameDB,
                (byte)eType,
                nameof(OnAPI_FRIENDCHARLIST),
                vResponse: onFinish
            );
        }

        ExecDelegate(onFinish);
    }

    /// <summary>Marks the friend button in the town if requests for friendship are waiting.</summary>
    public void OnAPI_BEFOREHAND_LOAD_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var bHasRequests = vReply.Rows("table0").Count + vReply.Rows("table2").Count > 0;
                CurrentScreen?.RightTopNotify(KQ_RightTopNotify.friend, bHasRequests);

                // The player may have opened the friend window before this reply came. Then it loads the requests now,
                // and removes the mark.
                if (bHasRequests)
                    a_iFriendNews++;
            });

    public virtual void OnAPI_LOAD_FRIEND_GAME(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR).Apply(vReply => OnAPI_ADD_FRIEND_ITEM(vReply, vResponse));

    /// <summary>
    /// Adds the loaded heroes to the friend window, and to the players in the callback's first value.
    /// </summary>
    public virtual void OnAPI_FRIENDCHARLIST(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse = null,
        Callback? onRetry = null
    )
    {
        var vFriends = vResponse?.Values.ElementAtOrDefault(0) as KQ_FriendInfo[] ?? [];
        foreach (var (lAccountNo, lExp, eClass) in ReadHeroes(vRESULT, bERROR, onRetry) ?? [])
        {
            FriendScreen.OrNull()?.UpdateCharacterInfo(lAccountNo, lExp, eClass);
            var vFriend = Array.Find(vFriends, vFriend => vFriend.a_lFriendAccNo == lAccountNo);
            vFriend?.TryTailDATA(lAccountNo, lExp, eClass);
        }
    }

    public virtual void OnAPI_LOAD_FRIEND_INVITE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Apply(OnAPI_INVITE_FRIEND);

    public virtual void OnAPI_FRIENDINVITE_GAME(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_FRIENDINVITE_GAME))
            return;

        m_eSTEP = STEP.Completed;
        OnAPI_SENTINVITE(vRESULT, vResponse);
    }

    public virtual void OnAPI_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_FRIEND))
            return;

        m_eSTEP = STEP.Completed;
        OnAPI_UPDATE_FRIEND(vRESULT, vResponse);
    }

    public virtual void OnAPI_FRIENDFIND(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Apply(vReply => OnAPI_FINDFRIEND(vReply, bERROR, strERROR, int.Parse(m_strGameDB)));

    public virtual void OnAPI_FRIENDRAID(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Apply();

    private static List<KQ_FriendRequestResponse> ReadPlayers(JsonNode vReply, string strTable) =>
        [.. vReply.Rows(strTable).Select(KQ_FriendRequestResponse.Read).OfType<KQ_FriendRequestResponse>()];

    /// <summary>Sets the last value of a callback and runs it.</summary>
    private static void RunWithLastValue(Callback? vResponse, bool bLastValue)
    {
        if (vResponse is { Values.Count: > 0 })
            vResponse.SetValue(vResponse.Values.Count - 1, bLastValue);

        vResponse?.Run();
    }

    /// <summary>
    /// Shows a message, unless another one is open. When points are sent to all friends, each reply could otherwise
    /// open a message of its own.
    /// </summary>
    private static void ShowMessageIfNoneIsOpen(string? strKEY)
    {
        if (strKEY == null)
            return;

        // Boxes at the top of the screen cover nothing, so they don't count.
        var vBoxes = CurrentScreen?.a_vPopupUIs.OrNull()?.FindAll<KQ_MessageBoxCtrl>();
        var bNoneIsOpen = vBoxes?.All(vBox => vBox.Owner.IsPendingDestroy || vBox.IsAtTop) == true;
        if (bNoneIsOpen)
            ShowMessage(strKEY);
    }

    /// <summary>
    /// Reads the heroes in a reply. If the call has failed, returns null and asks the player whether to retry. This
    /// does not change <c>m_eSTEP</c>, because the call is no step and another one may be running.
    /// </summary>
    private static (long AccountNo, long Exp, KQ_ClassType Class)[]? ReadHeroes(
        JsonNode? vRESULT,
        bool bERROR,
        Callback? onRetry
    )
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            CurrentScreen?.AskToConfirm(ConnectError, onRetry, RetryKEY, IgnoreKEY);
            return null;
        }

        return [.. vRESULT.Rows("table0").Select(ReadHero)];

        static (long AccountNo, long Exp, KQ_ClassType Class) ReadHero(JsonNode vRow) =>
            (
                KQ_JSONCtrl.GetLONG(vRow, "Friend No"),
                KQ_JSONCtrl.GetLONG(vRow, "Exp"),
                (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class ID")
            );
    }

    /// <summary>Loads the heroes of the listed players whose accounts are in one game database.</summary>
    /// <param name="strHandler">Method that handles the reply. It also gets the callback that retries the call.</param>
    private IEnumerator LoadHeroes(KQ_API eCall, int iGameDB, byte btType, string strHandler, Callback? vResponse)
    {
        var onRetry = CreateEventDelegate(this, nameof(LoadHeroes), eCall, iGameDB, btType, strHandler, vResponse);

        // The first three values are the reply, whether the call has failed, and its error.
        var onReply = CreateEventDelegate(this, strHandler, null, false, null, vResponse, onRetry);
        yield return KQ_APICtrl.ExecAPI(eCall, onReply, $"{iGameDB}", m_lSerialNO, btType);
    }

    /// <summary>Sends the web call of a step and then runs a callback.</summary>
    private IEnumerator LoadThen(STEP eSTEP, Callback? onFinish, params object?[] vPARAMs)
    {
        yield return LoadStepFromAPI(eSTEP, vWaitUI: null, vPARAMs);
        ExecDelegate(onFinish);
    }

    /// <summary>Shows the friends in the friend window and loads their heroes.</summary>
    /// <param name="vResponse">Gets the friends as its first value, or null.</param>
    private void OnAPI_ADD_FRIEND_ITEM(JsonNode vReply, Callback? vResponse)
    {
        KQ_FriendInfo[] vFriends = [.. vReply.Rows("table0").Select(ReadFriend)];
        FriendScreen.OrNull()?.UpdateFriendList(ReadPlayers(vReply, "table0"));
        vResponse?.SetValue(0, vFriends);
        var vGameDBs = vFriends.Select(vFriend => vFriend.a_iGameDB);
        Start(UpdateFriendInfo(vGameDBs, KQ_FriendListRequestType.basic, vResponse));
    }

    private static KQ_FriendInfo ReadFriend(JsonNode vRow)
    {
        var vFriend = new KQ_FriendInfo();
        vFriend.FromJSON(vRow);
        return vFriend;
    }

    /// <summary>
    /// Shows requests for friendship in the friend window, and recommended players, unless there are some already.
    /// </summary>
    private void OnAPI_INVITE_FRIEND(JsonNode vReply)
    {
        const string strReceivedTable = "table0";
        const string strSentTable = "table2";

        if (FriendScreen.OrNull() is not { } vScreen)
            return;

        // The service calls received requests "req" and sent ones "ack".
        var bShowsReceived = vScreen.a_eMakeFriendTab == KQ_MakeFriendTabType.kq_accept;
        if (bShowsReceived)
            ShowRequests(vScreen, ReadPlayers(vReply, strReceivedTable), KQ_FriendListRequestType.req);
        else
            ShowRequests(vScreen, ReadPlayers(vReply, strSentTable), KQ_FriendListRequestType.ack);

        var bShowsOtherPlayers = vScreen.a_bWaitTabCheck;
        if (!bShowsOtherPlayers)
            ShowRecommendations(vScreen, vReply);
    }

    /// <summary>Shows the received or the sent requests, and loads the heroes of these players.</summary>
    private void ShowRequests(
        KQ_FriendScreenCtrl vScreen,
        List<KQ_FriendRequestResponse> vRequests,
        KQ_FriendListRequestType eList
    )
    {
        vScreen.UpdateSentFriendList(vRequests);
        Start(UpdateFriendInfo(vRequests.Select(vRequest => vRequest.a_iGameDB), eList, onFinish: null));
    }

    private void ShowRecommendations(KQ_FriendScreenCtrl vScreen, JsonNode vReply)
    {
        var iGameDB = int.Parse(m_strGameDB);
        vScreen.UpdateRecommendationFriendList(
            vReply
                .Rows("table1")
                .Where(vRow => KQ_JSONCtrl.GetLONG(vRow, "Account No") != 0)
                .Select(vRow => KQ_FriendRequestResponse.ReadWithHero(vRow, iGameDB))
        );
    }

    /// <summary>
    /// Handles the reply to a request for friendship, or to the answer to one. Tells the player the result.
    /// </summary>
    private void OnAPI_SENTINVITE(JsonNode vRESULT, Callback? vResponse)
    {
        // Only a successful reply contains the action, and the methods below use it only then.
        var iResult = GetResultCode(vRESULT);
        var vRow = vRESULT["table0"]?[0];
        var eAction = (KQ_FriendItemEventAction)KQ_JSONCtrl.GetBYTE(vRow, "btAction");
        if (iResult == Done)
            ReportFriendshipChange(eAction, KQ_JSONCtrl.GetLONG(vRow, "lTarget"));

        // The lists on this client were outdated. This loads them again.
        if (iResult is RequestGone or FriendsAlready)
            a_iFriendNews++;

        var bIsWindowOpen = FriendScreen.Exists();
        if (bIsWindowOpen)
            UpdateListsOfWindow(iResult, eAction, vResponse);

        // The player may have gone to another screen before this reply came. There, a message would only disturb them.
        if (CurrentScreen is KQ_SquareUI or { a_eUITYPE: KQ_UITYPE.GuildUI })
            ShowMessageIfNoneIsOpen(FriendRequestMessage(iResult, eAction, bIsWindowOpen));
    }

    /// <summary>
    /// Reports a change of a friendship. The service ignores this, because it has already notified the other player.
    /// </summary>
    private void ReportFriendshipChange(KQ_FriendItemEventAction eAction, long lPlayer) =>
        CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_FRIEND_REQ(eAction, lPlayer);

    /// <summary>
    /// Lets the friend window update its lists, if there is now a request between the two players or an answer to one.
    /// </summary>
    /// <param name="vResponse">
    /// Updates the lists. Its last value is false if a new request has to be added, and true if the player is only
    /// removed from the lists.
    /// </param>
    private static void UpdateListsOfWindow(int iResult, KQ_FriendItemEventAction eAction, Callback? vResponse)
    {
        var bHasNewRequest = iResult == Done && eAction == Req;
        if (iResult is Done or AskedAlready)
            RunWithLastValue(vResponse, bLastValue: !bHasNewRequest);
    }

    /// <summary>
    /// Returns the text key for the result of a request for friendship. Returns null if the friend window shows the
    /// result itself.
    /// </summary>
    private static string? FriendRequestMessage(int iResult, KQ_FriendItemEventAction eAction, bool bIsWindowOpen) =>
        iResult switch
        {
            Done when !bIsWindowOpen => eAction == Accept ? "text_key_friend_made" : "text_key_complete_invite_friend",
            RequestGone when bIsWindowOpen => "text_key_friend_request_gone",
            AskedAlready => "text_key_ui_already_send_friend",
            OwnListFull when bIsWindowOpen => "text_key_have_limit_friend",
            OtherListFull => "text_key_target_have_limit_friend",
            FriendsAlready => "text_key_already_friend",
            _ => null,
        };

    /// <summary>Handles the reply to sent friendship points or to the end of a friendship.</summary>
    private void OnAPI_UPDATE_FRIEND(JsonNode vRESULT, Callback? vResponse)
    {
        foreach (var vRow in vRESULT.Rows("table0"))
            ApplyFriendChange(vRow, vResponse);
    }

    /// <summary>Handles the result of a point for a friend, or of the end of a friendship.</summary>
    /// <param name="vResponse">Its last value becomes true if the friend had already got a point today.</param>
    private void ApplyFriendChange(JsonNode vRow, Callback? vResponse)
    {
        const int iNoResult = -1;
        const byte btNoAction = byte.MaxValue;
        var iResult = KQ_JSONCtrl.GetINT(vRow, "Result", iNoResult);
        var btAction = KQ_JSONCtrl.GetBYTE(vRow, "Action", btNoAction);
        a_iFriendshipPoint = KQ_JSONCtrl.GetINT(vRow, "Heart Point", a_iFriendshipPoint);

        var bHadPointAlready = iResult == PointSentAlready;
        if (iResult == Done || bHadPointAlready)
            RunWithLastValue(vResponse, bHadPointAlready);

        if (iResult == Done && btAction == EndFriendship)
            ReportFriendshipChange(KQ_FriendItemEventAction.Delete, KQ_JSONCtrl.GetLONG(vRow, "FriendNo"));

        // The list on this client was outdated. This loads it again.
        if (iResult == NoFriend)
            a_iFriendNews++;

        if (FriendScreen.Exists())
            ShowMessageIfNoneIsOpen(FriendChangeMessage(iResult));
    }

    /// <summary>
    /// Returns the text key for a refused friendship point or deletion, or null if nothing was refused.
    /// </summary>
    private static string? FriendChangeMessage(int iResult) =>
        iResult switch
        {
            NoFriend => "text_key_not_found_friend",
            PointSentAlready => "text_key_ui_already_send_friend",
            TooManyDeleted => "text_key_Limit_delete_oneday_friend",
            TooNewToDelete => "text_key_impossible_delete_friend_date",
            _ => null,
        };

    /// <summary>
    /// Handles the result of a search by name. A player in another game database is searched for again there, because
    /// only that database has their hero.
    /// </summary>
    /// <param name="iAskedDB">The game database that has sent this reply.</param>
    private void OnAPI_FINDFRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR, int iAskedDB)
    {
        if (!IsValidReply(vRESULT, bERROR))
            return;

        var vRow = vRESULT["table0"]?[0];
        if (KQ_JSONCtrl.GetLONG(vRow, "Account No") == 0)
        {
            ShowMessage("text_key_not_found_friend");
            return;
        }

        int iGameDB = KQ_JSONCtrl.GetBYTE(vRow, "Game DB");
        var strName = KQ_JSONCtrl.Get(vRow, "Nick Name", KQ_GameMGR.a_strFindTargetName);

        // From here on, use the player's real name. What was typed may have other capitals.
        KQ_GameMGR.a_strFindTargetName = strName;
        var bHasHero = iGameDB == iAskedDB;
        if (bHasHero)
            UseFoundPlayer(KQ_FriendRequestResponse.ReadWithHero(vRow, iGameDB, strName));
        else
            SearchAgainIn(iGameDB, strName);
    }

    private void SearchAgainIn(int iGameDB, string strName)
    {
        // The first three values are the reply, whether the call has failed, and its error.
        var onReply = CreateEventDelegate(this, nameof(OnAPI_FINDFRIEND), null, false, null, iGameDB);
        Start(KQ_APICtrl.ExecAPI(KQ_API.kq_friendfind, onReply, $"{iGameDB:D2}", Uri.EscapeDataString(strName)));
    }

    /// <summary>
    /// Hands a found player to the place that has searched for them: the chat, a profile in the town, or the friend
    /// window.
    /// </summary>
    private static void UseFoundPlayer(KQ_FriendRequestResponse vPlayer)
    {
        if (CurrentScreen?.a_vChattingCTRL.OrNull() is { } vChat)
            vChat.OnFindTargetResult(vPlayer.a_lUserID, vPlayer.a_lExp, vPlayer.a_eClassType, vPlayer.a_iLoginDate);
        else if (CurrentScreen is KQ_SquareUI { ShowsProfile: true } vTown)
            vTown.AddFriend(vPlayer.a_lUserID);
        else
            FriendScreen.OrNull()?.UpdateFindFriendResult(vPlayer);
    }
}
