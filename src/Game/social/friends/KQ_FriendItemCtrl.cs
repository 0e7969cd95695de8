using static Orvane.Game.KQ_FriendButtonType;

namespace Orvane.Game;

/// <summary>Kinds of rows that show a player. The kind determines which buttons a row has.</summary>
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

/// <summary>Buttons of a row, as indices of <see cref="KQ_FriendItemCtrl.m_vMenuButton"/>.</summary>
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
/// Row for another player in a list, with buttons for its kind. Lists reuse rows for other players while the player
/// scrolls. So callbacks always get the record of the player, and never the row.
/// </summary>
public class KQ_FriendItemCtrl : KQ_SimpleComp
{
    /// <summary>Kind of the row for a player who was chosen from a list, such as the receiver of gold.</summary>
    public const KQ_FriendMenuType ChosenPlayer = KQ_FriendMenuType.MENU_COUNT;

    // In seconds.
    private const int Minute = 60;
    private const int Hour = 3600;
    private const int Day = 86_400;

    [Needed]
    public Sprite m_vCharacterFaceSprite = null!;

    [Needed]
    public Label m_vLevelLabel = null!;

    [Needed]
    public Label m_vNickNameLabel = null!;

    [Needed]
    public Label m_vLogOutTime = null!;

    /// <summary>Buttons of the row. The index is a <see cref="KQ_FriendButtonType"/>.</summary>
    public Button[] m_vMenuButton = [];

    /// <summary>Shown instead of the button for friendship points until the friend can get another one.</summary>
    public SceneObject? m_vSendFriendShipDisableButton;

    /// <summary>Time until the friend can get another friendship point.</summary>
    public Label? m_vSendFriendShipDisableLabel;
    public SceneObject? m_vSendGoldTargetButton;
    public SceneObject? m_vWhisperStartButton;

    private KQ_FriendMenuType m_eMenu;
    private KQ_FriendButtonType[] m_vButtons = [];
    private KQ_FriendRequestResponse m_vPlayer = new();
    private Callback? m_onSelect;

    public long a_lFriendID => m_vPlayer.a_lUserID;

    public string a_strFriendName => m_vPlayer.a_strUserName;

    /// <summary>The town's friend window, or null if it is closed.</summary>
    private static KQ_FriendScreenCtrl? Window => (KQ_UIBase.a_vCurrentUI as KQ_SquareUI).OrNull()?.a_vFriendScreen;

    /// <summary>Shows the buttons for a kind of row.</summary>
    public void ButtonSetting(KQ_FriendMenuType eType)
    {
        m_eMenu = eType;
        m_vButtons = eType switch
        {
            KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_ACCEPT => [FRIEND_INFO, FRIEND_ACCEPT, FRIEND_NEGATIVE],
            KQ_FriendMenuType.MENU_INVITE_FRIEND_LEFT_REQ => [FRIEND_INFO, FRIEND_CANCEL],
            KQ_FriendMenuType.MENU_INVITE_FRIEND_RIGHT => [FRIEND_INFO, FRIEND_ADD],
            KQ_FriendMenuType.MENU_FRIEND => [FRIENDSHIP_POINT, FRIEND_INFO, FRIEND_DELETE],
            _ => [],
        };
        for (var i = 0; i < m_vMenuButton.Length; i++)
            m_vMenuButton[i].Owner.SetActive(m_vButtons.Contains((KQ_FriendButtonType)i));

        // UpdateInfo shows this in place of the button for friendship points, while the friend cannot get one.
        m_vSendFriendShipDisableButton.OrNull()?.SetActive(false);
        m_vSendGoldTargetButton.OrNull()?.SetActive(eType == KQ_FriendMenuType.MENU_SENDGOLD);
        m_vWhisperStartButton.OrNull()?.SetActive(eType == KQ_FriendMenuType.MENU_WHISPER);
    }

    /// <summary>
    /// Shows another player. Call <see cref="ButtonSetting"/> first, because one of its buttons depends on the player.
    /// </summary>
    /// <param name="vAction">Runs when this player is selected as the receiver of gold or of a whisper.</param>
    public void UpdateInfo(KQ_FriendRequestResponse vPlayer, Callback? vAction)
    {
        m_vPlayer = vPlayer;
        m_onSelect = vAction;
        ShowPlayer(
            m_vCharacterFaceSprite,
            m_vLevelLabel,
            m_vNickNameLabel,
            vPlayer.a_eClassType,
            vPlayer.Level,
            vPlayer.a_strUserName
        );

        ShowLastLogin(vPlayer.a_iLoginDate);
        if (m_vButtons.Contains(FRIENDSHIP_POINT))
            UpdateFriendShipButton();
    }

    public void OnSendGoldTargetSelect() => ExecDelegate(m_onSelect);

    public void OnWhisperStart() => ExecDelegate(m_onSelect);

    public void OnClickSendFriendShipPoint() => Window.OrNull()?.SendAllFriendShipPoint([m_vPlayer]);

    public void OnClickInfoFriend() => Window.OrNull()?.ShowProfile(m_vPlayer);

    public void OnClickAdd() => Window.OrNull()?.SendFriendRequestAction(KQ_FriendItemEventAction.Req, m_vPlayer);

    public void OnClickAccept() => Window.OrNull()?.SendFriendRequestAction(KQ_FriendItemEventAction.Accept, m_vPlayer);

    public void OnClickNegative() =>
        AskAboutPlayer("text_key_negative_ask_ok", nameof(KQ_FriendScreenCtrl.StartNegativeFriend));

    public void OnClickCancelReq() =>
        AskAboutPlayer("text_key_ui_req_cancel_mssage", nameof(KQ_FriendScreenCtrl.StartNegativeFriend));

    public void OnClickDeleteFriend() =>
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(
            AskAboutPlayer("text_key_delete_ask_ok", nameof(KQ_FriendScreenCtrl.StartDeleteFriend))
        );

    /// <summary>
    /// Shows when the player was last online. In lists, minutes count up to two hours, and hours up to two days.
    /// </summary>
    private void ShowLastLogin(int iSeconds)
    {
        var bIsOnline = iSeconds == 0;
        var bIsInList = m_eMenu != ChosenPlayer;
        if (bIsOnline || !bIsInList)
            TextFormatter.ShowLastLogin(m_vLogOutTime, iSeconds);
        else if (iSeconds < 2 * Hour)
            m_vLogOutTime.SetNumbers("text_key_Logout_minute", iSeconds / Minute);
        else if (iSeconds < 2 * Day)
            m_vLogOutTime.SetNumbers("text_key_Logout_hour", iSeconds / Hour);
        else
            m_vLogOutTime.SetNumbers("text_key_Logout_day", iSeconds / Day);
    }

    /// <summary>Asks a question that contains the player's name.</summary>
    private SceneObject? AskAboutPlayer(string strKEY, string strOperation) =>
        CurrentScreen?.AskToConfirm(
            Localization.Format(strKEY, ColourTags.Escape(a_strFriendName)),
            CreateEventDelegate(Window, strOperation, m_vPlayer)
        );

    /// <summary>Shows the button for friendship points, or the time until the friend can get another one.</summary>
    private void UpdateFriendShipButton()
    {
        var vButton = m_vMenuButton[(int)FRIENDSHIP_POINT];
        vButton.Owner.SetActive(!m_vPlayer.CoolsDown);
        vButton.Usable = !m_vPlayer.IsFriendshipSend;
        m_vSendFriendShipDisableButton.OrNull()?.SetActive(m_vPlayer.CoolsDown);
        UpdateFriendShipTime(m_vPlayer.a_iHeartDate);
    }

    /// <summary>Shows how many hours or minutes are left until the friend can get another friendship point.</summary>
    /// <param name="iSinceSent">Seconds since the last point was sent.</param>
    private void UpdateFriendShipTime(int iSinceSent)
    {
        var iSecondsLeft = KQ_FriendRequestResponse.SecondsBetweenPoints - Math.Max(1, iSinceSent);
        if (iSecondsLeft > Hour)
            ResetFormatKEY(m_vSendFriendShipDisableLabel, "text_key_ui_format_hour", iSecondsLeft / Hour);
        else
            ResetFormatKEY(m_vSendFriendShipDisableLabel, "text_key_ui_format_minute", iSecondsLeft / Minute);
    }
}
