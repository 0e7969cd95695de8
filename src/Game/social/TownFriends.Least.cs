namespace Orvane.Game;

/// <summary>What the town asks of the list of friends, which stays abstract until it and its template are built.</summary>
public abstract class KQ_FriendScreenCtrl : KQ_SimpleComp
{
    [NotContent]
    public Callback? a_vCloseDelegate { get; set; }
}

// Without friends, asking for one only says so.
public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_FRIENDFIND(string strGameDB, string strNickName, Callback? onFinish) => TellFriendsAreNotReady();

    public IEnumerator DoAPI_FRIENDINVITE_GAME(byte btAction, long lAccountNo, Callback? onFinish) => TellFriendsAreNotReady();

    private static IEnumerator TellFriendsAreNotReady()
    {
        KQ_UIBase.a_vCurrentUI.OrNone()?.IsYetReady();
        yield break;
    }
}
