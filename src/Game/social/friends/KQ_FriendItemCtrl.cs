using static Orvane.Game.KQ_FriendButtonType;

namespace Orvane.Game;

/// <summary>Which list a row stands in, and so which buttons it has.</summary>
public enum KQ_FriendMenuType
{
    MENU_INVITE_FRIEND_LEFT_ACCEPT,
    MENU_INVITE_FRIEND_LEFT_REQ,
    MENU_INVITE_FRIEND_RIGHT,
    MENU_FRIEND,
    MENU_SENDGOLD,
    MENU_WHISPER,
    MENU_COUNT,
}

public enum KQ_FriendButtonType
{
    FRIENDSHIP_POINT,
    FRIEND_INFO,
    FRIEND_DELETE,
    FRIEND_ACCEPT,
    FRIEND_NEGATIVE,
    FRIEND_ADD,
    FRIEND_CANCEL,
    FRIEND_COUNT,
}

/// <summary>
/// Another player in a list. The list uses its rows again, so whatever a button starts belongs to the record, not the
/// row.
/// </summary>
public class KQ_FriendItemCtrl : KQ_SimpleComp
{
    private const int Minute = 60,
        Hour = 3600,
        Day = 86_400;

    [Needed]
    public Sprite m_vCharacterFaceSprite = null!;

    [Needed]
    public Label m_vLevelLabel = null!;

    [Needed]
    public Label m_vNickNameLabel = null!;

    [Needed]
    public Label m_vLogOutTime = null!;

    /// <summary>By <see cref="KQ_FriendButtonType"/>.</summary>
    public Button[] m_vMenuButton = [];

    public SceneObject? m_vSendFriendShipDisableButton;
    public Label? m_vSendFriendShipDisableLabel;
    public SceneObject? m_vSendGoldTargetButton;
    public SceneObject? m_vWhisperStartButton;

    private KQ_FriendMenuType m_eMenu;
    private KQ_FriendButtonType[] m_vButtonIndexList = [];
    private KQ_FriendRequestResponse m_vPlayer = new();
    private Callback? m_vSendGoldTargetDelegate;

    public long a_lFriendID => m_vPlayer.a_lUserID;

    public string a_strFriendName => m_vPlayer.a_strUserName;

    private static KQ_FriendScreenCtrl? Window => (KQ_UIBase.a_vCurrentUI as KQ_SquareUI).OrNull()?.a_vFriendScreen;

    public void ButtonSetting(KQ_FriendMenuType eType)
    {
        m_eMenu = eType;
        m_vButtonIndexList = eType switch
        {
            KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_ACCEPT => [FRIEND_INFO, FRIEND_ACCEPT, FRIEND_NEGATIVE],
            KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_REQ => [FRIEND_INFO, FRIEND_CANCEL],
            KQ_FriendMenuType.MENU_INVITE_FRIEND_RIGHT => [FRIEND_INFO, FRIEND_ADD],
            KQ_FriendMenuType.MENU_FRIEND => [FRIENDSHIP_POINT, FRIEND_INFO, FRIEND_DELETE],
            _ => [],
        };
        foreach (var (iButton, vButton) in m_vMenuButton.Index())
            vButton.Owner.SetActive(m_vButtonIndexList.Contains((KQ_FriendButtonType)iButton));
        m_vSendFriendShipDisableButton.OrNull()?.SetActive(false);
        m_vSendGoldTargetButton.OrNull()?.SetActive(eType == KQ_FriendMenuType.MENU_SENDGOLD);
        m_vWhisperStartButton.OrNull()?.SetActive(eType == KQ_FriendMenuType.MENU_WHISPER);
    }

    /// <param name="vAction">What the one button of a list of receivers or partners does.</param>
    public void UpdateInfo(KQ_FriendRequestResponse vPlayer, Callback? vAction)
    {
        (m_vPlayer, m_vSendGoldTargetDelegate) = (vPlayer, vAction);
        ShowPlayer(
            m_vCharacterFaceSprite,
            m_vLevelLabel,
            m_vNickNameLabel,
            vPlayer.a_eClassType,
            vPlayer.Level,
            vPlayer.a_strUserName
        );

        ShowLastLogin(vPlayer.a_iLoginDate);
        if (m_vButtonIndexList.Contains(FRIENDSHIP_POINT))
            UpdateFriendShipButton();
    }

    public void OnSendGoldTargetSelect() => ExecDelegate(m_vSendGoldTargetDelegate);

    public void OnWhisperStart() => ExecDelegate(m_vSendGoldTargetDelegate);

    public void OnClickSendFriendShipPoint() => Window.OrNull()?.SendAllFriendShipPoint([m_vPlayer]);

    public void OnClickInfoFriend() => Window.OrNull()?.ShowProfile(m_vPlayer);

    public void OnClickAdd() => Window.OrNull()?.Answer(KQ_FriendItemEventAction.Req, m_vPlayer);

    public void OnClickAccept() => Window.OrNull()?.Answer(KQ_FriendItemEventAction.Accept, m_vPlayer);

    public void OnClickNegative() => Ask("text_key_negative_ask_ok", nameof(KQ_FriendScreenCtrl.StartNegativeFriend));

    public void OnClickCancelReq() =>
        Ask("text_key_ui_req_cancel_mssage", nameof(KQ_FriendScreenCtrl.StartNegativeFriend));

    public void OnClickDeleteFriend() =>
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(
            Ask("text_key_delete_ask_ok", nameof(KQ_FriendScreenCtrl.StartDeleteFriend))
        );

    /// <summary>In a list nobody is away for a single hour or day, but for so many minutes or hours.</summary>
    private void ShowLastLogin(int iSeconds)
    {
        if (iSeconds == 0 || m_eMenu == KQ_FriendMenuType.MENU_COUNT)
            TextFormatter.ShowLastLogin(m_vLogOutTime, iSeconds);
        else if (iSeconds < 2 * Hour)
            m_vLogOutTime.SetNumbers("text_key_Logout_minute", iSeconds / Minute);
        else if (iSeconds < 2 * Day)
            m_vLogOutTime.SetNumbers("text_key_Logout_hour", iSeconds / Hour);
        else
            m_vLogOutTime.SetNumbers("text_key_Logout_day", iSeconds / Day);
    }

    private SceneObject? Ask(string strKEY, string strOperation) =>
        CurrentScreen?.AskToConfirm(
            Localization.Format(strKEY, ColourTags.Escape(a_strFriendName)),
            CreateEventDelegate(Window, strOperation, m_vPlayer)
        );

    private void UpdateFriendShipButton()
    {
        var vButton = m_vMenuButton[(int)FRIENDSHIP_POINT];
        vButton.Owner.SetActive(!m_vPlayer.CoolsDown);
        vButton.Usable = !m_vPlayer.IsFriendshipSend;
        m_vSendFriendShipDisableButton.OrNull()?.SetActive(m_vPlayer.CoolsDown);
        UpdateFriendShipTime(m_vPlayer.a_iHeartDate);
    }

    private void UpdateFriendShipTime(int iSinceSent)
    {
        var iLeft = KQ_FriendRequestResponse.SecondsBetweenPoints - Math.Max(1, iSinceSent);
        ResetFormatKEY(
            m_vSendFriendShipDisableLabel,
            iLeft > Hour ? "text_key_ui_format_hour" : "text_key_ui_format_minute",
            iLeft / (iLeft > Hour ? Hour : Minute)
        );
    }
}
