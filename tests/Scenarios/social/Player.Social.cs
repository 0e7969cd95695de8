using Orvane.Service;

namespace Orvane.Scenarios;

public sealed partial class Player
{
    /// <summary>The connection to the chat that all players of a channel share. It also carries whispers.</summary>
    public KQ_Session ChannelChat => InGame(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)!);

    /// <summary>Returns whether a line in this player's chat contains the given words.</summary>
    public bool ChatContains(string words) =>
        InGame(() => KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => ColourTags.Strip(line.a_strMSG).Contains(words)));

    /// <summary>True if a text of the game is not in the chat. It is given by its key.</summary>
    public bool IsTextAbsentFromChat(string textKey)
    {
        var text = FindText(textKey);
        return !InGame(() =>
            KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => text.IsMatch(ColourTags.Strip(line.a_strMSG)))
        );
    }

    /// <summary>Sends a whisper without opening the chat window.</summary>
    public void Whisper(Player to, string text)
    {
        long account = to.Account.a_lSerialNO;
        ChannelChat.SendCS_WHISPER_REQ(account, text);
    }

    /// <summary>Sends, accepts, refuses or withdraws a friend request, without the window for friends.</summary>
    public void ChangeFriendRequest(Player other, KQ_FriendItemEventAction action)
    {
        long account = other.Account.a_lSerialNO;
        InGame(() => Account.Start(Account.DoAPI_FRIENDINVITE_GAME((byte)action, account, onFinish: null)));
    }

    /// <summary>Shows a player's profile in town, as a ranking or another list does.</summary>
    /// <param name="list">Where the profile is opened.</param>
    /// <param name="heroClass">None if the service found no such hero.</param>
    /// <param name="canAddFriend">True if the profile can offer to send a friend request.</param>
    /// <param name="hiddenWindow">A window that is hidden while the profile is open.</param>
    internal void ShowProfileFromList(
        string nickname,
        KQ_MenuStyle list,
        KQ_ClassType heroClass = KQ_ClassType.blade,
        bool canAddFriend = true,
        SceneObject? hiddenWindow = null
    ) =>
        InGame(() => Town)
            .ShowUserInfo(
                vGEARs: null,
                vSKILLs: null,
                vCOSTUMEs: null,
                vANCIENTs: null,
                lEXP: 0,
                nickname,
                strGuildName: "",
                iGuildSymbolID: -1,
                eGearSet: 0,
                heroClass,
                list,
                canAddFriend,
                hiddenWindow
            );

    /// <summary>Returns to town with a player who has a hero and has just restarted the game.</summary>
    public Player ReturnToTown()
    {
        AcceptQuestionsUntil(() => ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
        return ArriveInTown();
    }
}

public sealed partial class Scenario
{
    /// <summary>Makes two players friends. Their games don't hear of it before they load the list of friends.</summary>
    public void MakeFriends(Player one, Player other)
    {
        long account = one.Account.a_lSerialNO;
        long otherAccount = other.Account.a_lSerialNO;
        InService(service => Friends.AddFriendship(service, account, otherAccount));
    }

    /// <summary>Stores a friend request in the service, without a notice to the player who gets it.</summary>
    public void AddFriendRequest(Player from, Player to)
    {
        long sender = from.Account.a_lSerialNO;
        long receiver = to.Account.a_lSerialNO;
        InService(service =>
            service.Db.Execute($"INSERT INTO friend_request VALUES ({sender}, {receiver}, {service.Now})")
        );
    }
}
