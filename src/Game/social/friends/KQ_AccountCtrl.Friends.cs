using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Game;

// All friend calls are loads, also those that change a friendship: a full bag keeps nobody from his friends.
public partial class KQ_AccountCtrl
{
    public const byte FriendPoint = 0,
        FriendDelete = 1;

    private const int AskedAlready = -100,
        OwnListFull = -101,
        HisListFull = -102,
        FriendsAlready = -103;
    private const int NoFriend = -100,
        PointSentAlready = -101,
        TooManyDeleted = -102,
        TooNewToDelete = -103;

    private const int RequestGone = -1;

    /// <summary>
    /// Grows when others have changed the lists of friends and requests, which an open window then loads anew.
    /// </summary>
    public int a_iFriendNews { get; set; }

    // By name, as they were after so much news. None once the player has changed them himself.
    private (int News, HashSet<string> Names)? m_vFriends;

    private static KQ_FriendScreenCtrl? FriendScreen =>
        (KQ_UIBase.a_vCurrentUI as KQ_SquareUI).OrNull()?.a_vFriendScreen;

    /// <param name="vResponse">Gets the array of <see cref="KQ_FriendInfo"/> once all game databases have
    /// answered.</param>
    public virtual IEnumerator DoAPI_LOAD_FRIEND_GAME(Callback? onFinish, Callback? vResponse) =>
        LoadThen(STEP.API_LOAD_FRIEND_GAME, onFinish, vResponse);

    public virtual IEnumerator DoAPI_LOAD_FRIEND_INVITE(Callback? onFinish) =>
        LoadThen(STEP.API_LOAD_FRIEND_INVITE, onFinish);

    /// <param name="btAction">Asks, accepts, or refuses and withdraws: a
    /// <see cref="KQ_FriendItemEventAction"/>.</param>
    /// <param name="onFinish">Runs only for the friend window. Its last value becomes true where no request is left to
    /// list.</param>
    public virtual IEnumerator DoAPI_FRIENDINVITE_GAME(byte btAction, long lFriendNo, Callback? onFinish) =>
        LoadThen(STEP.API_FRIENDINVITE_GAME, null, btAction, lFriendNo, onFinish);

    /// <param name="onResponse">Runs when it was done. Its last value becomes true if it had been done before.</param>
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

    /// <summary>The caller keeps the name in <see cref="KQ_GameMGR.a_strFindTargetName"/>.</summary>
    public virtual IEnumerator DoAPI_FRIENDFIND(string strGameDB, string strName, Callback? onFinish) =>
        LoadThen(STEP.API_FRIENDFIND, onFinish, strGameDB, Uri.EscapeDataString(strName));

    public virtual IEnumerator DoAPI_FRIEND_RAID(long lFriendNo, Callback? onFinish) =>
        LoadThen(STEP.API_FRIENDRAID, onFinish, lFriendNo);

    public IEnumerator DoAPI_BEFOREHAND_LOAD_FRIEND(SceneObject? vWaitUI) =>
        LoadFromAPI(STEP.API_BEFOREHAND_LOAD_FRIEND, vWaitUI);

    /// <summary>None if the list of friends has to be loaded first.</summary>
    public bool? IsFriend(string strName) =>
        m_vFriends is var (iNews, vNames) && iNews == a_iFriendNews ? vNames.Contains(strName) : null;

    /// <summary>Searches for the name in the field, and empties it.</summary>
    public void FindPlayer(TextField vInput)
    {
        if (NameToSearch(vInput.Text, "text_key_ui_newid_msg") is not { } strName)
            return;
        (KQ_GameMGR.a_strFindTargetName, vInput.Text) = (strName, "");
        Start(DoAPI_FRIENDFIND(m_strGameDB, strName, null));
    }

    /// <summary>None, after telling why, for no name and for the player's own.</summary>
    public string? NameToSearch(string strTyped, string strEmptyKEY)
    {
        var strName = strTyped.Trim();
        if (strName != "" && !strName.Equals(a_strNickName, StringComparison.OrdinalIgnoreCase))
            return strName;
        CurrentScreen?.ShowBriefMessage(Localization.Get(strName == "" ? strEmptyKEY : "text_key_ui_cant_find_myname"));
        return null;
    }

    /// <summary>Asks each game database for the heroes of a list, outside of the steps.</summary>
    public IEnumerator UpdateFriendInfo(IEnumerable<int> vGAMEDBs, KQ_FriendListRequestType eType, Callback? onFinish)
    {
        foreach (var iGameDB in vGAMEDBs.Distinct().ToArray())
        {
            yield return AskForTail(
                KQ_API.kq_friendcharlist,
                iGameDB,
                (byte)eType,
                nameof(OnAPI_FRIENDCHARLIST),
                onFinish
            );
        }
        ExecDelegate(onFinish);
    }

    public void OnAPI_BEFOREHAND_LOAD_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                m_vFriends = null;
                var bNews = vReply.Rows("table0").Count + vReply.Rows("table2").Count > 0;
                CurrentScreen?.RightTopNotify(KQ_RightTopNotify.friend, bNews);

                // The player may have been quicker than the answer, and an open list takes the mark away as it follows.
                if (bNews)
                    a_iFriendNews++;
            });

    public virtual void OnAPI_LOAD_FRIEND_GAME(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR).Apply(vReply => OnAPI_ADD_FRIEND_ITEM(vReply, vResponse));

    public virtual void OnAPI_FRIENDCHARLIST(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse = null,
        Callback? onRetry = null
    )
    {
        var vFriends = vResponse?.Values.ElementAtOrDefault(0) as KQ_FriendInfo[] ?? [];
        foreach (var (lNo, lExp, eClass) in ReadTail(vRESULT, bERROR, onRetry) ?? [])
        {
            FriendScreen.OrNull()?.UpdateCharacterInfo(lNo, lExp, eClass);
            _ = vFriends.Any(vFriend => vFriend.TryTailDATA(lNo, lExp, eClass));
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

    private static List<KQ_FriendRequestResponse> PlayersOf(JsonNode vReply, string strTable) =>
        [.. vReply.Rows(strTable).Select(KQ_FriendRequestResponse.Read).OfType<KQ_FriendRequestResponse>()];

    private static void Respond(Callback? vResponse, bool bLast)
    {
        if (vResponse is { Values.Count: > 0 })
            vResponse.SetValue(vResponse.Values.Count - 1, bLast);
        vResponse?.Run();
    }

    // The answers to a send-all would otherwise pile their boxes up.
    private static void TellOnce(string? strKEY)
    {
        var vBoxes = CurrentScreen?.a_vPopupUIs.OrNull()?.FindAll<KQ_MessageBoxCtrl>();
        if (strKEY != null && vBoxes?.All(vBox => vBox.Owner.IsPendingDestroy || vBox.IsAtTop) == true)
            ShowMessage(strKEY);
    }

    // A tail call is no step, so its failure must leave the step of whatever else is running alone.
    private static (long No, long Exp, KQ_ClassType Class)[]? ReadTail(
        JsonNode? vRESULT,
        bool bERROR,
        Callback? onRetry
    )
    {
        if (IsValidReply(vRESULT, bERROR))
        {
            return
            [
                .. vRESULT
                    .Rows("table0")
                    .Select(vRow =>
                        (
                            KQ_JSONCtrl.GetLONG(vRow, "Friend No"),
                            KQ_JSONCtrl.GetLONG(vRow, "Exp"),
                            (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class ID")
                        )
                    ),
            ];
        }

        CurrentScreen?.AskToConfirm(ConnectError, onRetry, RetryKEY, IgnoreKEY);
        return null;
    }

    private IEnumerator AskForTail(KQ_API eCall, int iGameDB, byte btType, string strHandler, Callback? vResponse)
    {
        var onRetry = CreateEventDelegate(this, nameof(AskForTail), eCall, iGameDB, btType, strHandler, vResponse);
        var onReply = CreateEventDelegate(this, strHandler, null, false, null, vResponse, onRetry);
        yield return KQ_APICtrl.ExecAPI(eCall, onReply, $"{iGameDB}", m_lSerialNO, btType);
    }

    private IEnumerator LoadThen(STEP eSTEP, Callback? onFinish, params object?[] vPARAMs)
    {
        yield return LoadStepFromAPI(eSTEP, null, vPARAMs);
        ExecDelegate(onFinish);
    }

    private void OnAPI_ADD_FRIEND_ITEM(JsonNode vReply, Callback? vResponse)
    {
        var vFriends = vReply
            .Rows("table0")
            .Select(vRow =>
            {
                var vFriend = new KQ_FriendInfo();
                vFriend.FromJSON(vRow);
                return vFriend;
            })
            .ToArray();
        m_vFriends = (a_iFriendNews, [.. vFriends.Select(vFriend => vFriend.a_strFriendName)]);
        if (vResponse == null && !FriendScreen.Exists())
            return;

        FriendScreen.OrNull()?.UpdateFriendList(PlayersOf(vReply, "table0"));
        vResponse?.SetValue(0, vFriends);
        Start(
            UpdateFriendInfo(vFriends.Select(vFriend => vFriend.a_iGameDB), KQ_FriendListRequestType.basic, vResponse)
        );
    }

    private void OnAPI_INVITE_FRIEND(JsonNode vReply)
    {
        if (FriendScreen.OrNull() is not { } vScreen)
            return;

        var bReceived = vScreen.a_eMakeFriendTab == KQ_MakeFriendTabType.kq_accept;
        var vRequests = PlayersOf(vReply, bReceived ? "table0" : "table2");
        vScreen.UpdateSentFriendList(vRequests);
        Start(
            UpdateFriendInfo(
                vRequests.Select(vOne => vOne.a_iGameDB),
                bReceived ? KQ_FriendListRequestType.req : KQ_FriendListRequestType.ack,
                null
            )
        );
        if (!vScreen.a_bWaitTabCheck)
        {
            vScreen.UpdateRecommendationFriendList(
                vReply
                    .Rows("table1")
                    .Where(vRow => KQ_JSONCtrl.GetLONG(vRow, "Account No") != 0)
                    .Select(vRow => KQ_FriendRequestResponse.Found(vRow, int.Parse(m_strGameDB)))
            );
        }
    }

    private void OnAPI_SENTINVITE(JsonNode vRESULT, Callback? vResponse)
    {
        var (iResult, vRow, bListed) = (GetResultCode(vRESULT), vRESULT["table0"]?[0], FriendScreen.Exists());
        var eDone = iResult == 0 ? (KQ_FriendItemEventAction)KQ_JSONCtrl.GetBYTE(vRow, "btAction") : Req;
        m_vFriends = null;
        if (iResult == 0)
            CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_FRIEND_REQ(eDone, KQ_JSONCtrl.GetLONG(vRow, "lTarget"));
        if (bListed && iResult is 0 or AskedAlready)
            Respond(vResponse, iResult != 0 || eDone != Req);
        if (iResult is RequestGone or FriendsAlready)
            a_iFriendNews++;
        if (CurrentScreen is not (KQ_SquareUI or { a_eUITYPE: KQ_UITYPE.GuildUI }))
            return;

        TellOnce(
            iResult switch
            {
                0 when !bListed => eDone == Accept ? "text_key_friend_made" : "text_key_complete_invite_friend",
                RequestGone when bListed => "text_key_friend_request_gone",
                AskedAlready => "text_key_ui_already_send_friend",
                OwnListFull when bListed => "text_key_have_limit_friend",
                HisListFull => "text_key_target_have_limit_friend",
                FriendsAlready => "text_key_already_friend",
                _ => null,
            }
        );
    }

    private void OnAPI_UPDATE_FRIEND(JsonNode vRESULT, Callback? vResponse)
    {
        m_vFriends = null;
        foreach (var vRow in vRESULT.Rows("table0"))
        {
            var iResult = KQ_JSONCtrl.GetINT(vRow, "Result", -1);
            a_iFriendshipPoint = KQ_JSONCtrl.GetINT(vRow, "Heart Point", a_iFriendshipPoint);
            if (iResult is 0 or PointSentAlready)
                Respond(vResponse, iResult != 0);
            else if (iResult == NoFriend)
                a_iFriendNews++;
            if (iResult == 0 && KQ_JSONCtrl.GetBYTE(vRow, "Action", byte.MaxValue) == FriendDelete)
                CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_FRIEND_REQ(Delete, KQ_JSONCtrl.GetLONG(vRow, "FriendNo"));
            TellOnce(
                !FriendScreen.Exists()
                    ? null
                    : iResult switch
                    {
                        NoFriend => "text_key_not_found_friend",
                        PointSentAlready => "text_key_ui_already_send_friend",
                        TooManyDeleted => "text_key_Limit_delete_oneday_friend",
                        TooNewToDelete => "text_key_impossible_delete_friend_date",
                        _ => null,
                    }
            );
        }
    }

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

        var vHit = KQ_FriendRequestResponse.Found(
            vRow,
            KQ_JSONCtrl.GetBYTE(vRow, "Game DB"),
            KQ_GameMGR.a_strFindTargetName
        );
        KQ_GameMGR.a_strFindTargetName = vHit.a_strUserName;
        if (vHit.a_iGameDB != iAskedDB)
        {
            var onReply = CreateEventDelegate(this, nameof(OnAPI_FINDFRIEND), null, false, null, vHit.a_iGameDB);
            Start(
                KQ_APICtrl.ExecAPI(
                    KQ_API.kq_friendfind,
                    onReply,
                    $"{vHit.a_iGameDB:D2}",
                    Uri.EscapeDataString(vHit.a_strUserName)
                )
            );
        }
        else if (CurrentScreen?.a_vChattingCTRL.OrNull() is { } vChat)
        {
            vChat.OnFindTargetResult(vHit.a_lUserID, vHit.a_lExp, vHit.a_eClassType, vHit.a_iLoginDate);
        }
        else if (CurrentScreen is KQ_SquareUI { ShowsProfile: true } vTown)
        {
            vTown.AddFriend(vHit.a_lUserID);
        }
        else
        {
            FriendScreen.OrNull()?.UpdateFindFriendResult(vHit);
        }
    }
}
