namespace Orvane.Game;

/// <summary>
/// Row for a line in the chat window. Lines of other players are on the left, and those of the player on the right.
/// Notices have neither a name nor a background.
/// </summary>
public class KQ_ChatItemCtrl : KQ_SimpleComp, IPointerHint
{
    // Height of the line above a message, with name and time.
    private const float HeadHeight = 22;

    private static readonly Vector2 Padding = new(12, 6);

    [Needed]
    public Label m_vChatItem = null!;

    [Needed]
    public Label m_vTargetNickName = null!;

    [Needed]
    public Label m_vMyNickName = null!;

    [Needed]
    public Label m_vDateTime = null!;

    /// <summary>Parent of the names and the time, above the message.</summary>
    [Needed]
    public Table m_vHead = null!;

    /// <summary>Background of a player's message.</summary>
    [Needed]
    public Sprite m_vUI = null!;

    private DateTime m_vWriteTime;

    // The other player, if the line is a whisper.
    private long m_lPartnerNo;

    /// <summary>True for whispers outside their conversation, which a click opens.</summary>
    public bool OffersClick => m_lPartnerNo != 0 && Window is { a_bWhisperMode: false };

    private static KQ_ChatCtrl? Window => CurrentScreen?.a_vChattingCTRL;

    public void OnClick() => Window?.OpenConversationWith(m_lPartnerNo);

    /// <summary>Shows a line and sets the height of the row.</summary>
    /// <param name="bOwn">True if the player has written the line.</param>
    public void Show(KQ_ChatInfo vInfo, bool bOwn)
    {
        var bIsMessage = vInfo.a_eShowType == SHOW_TYPE.None;

        // Of the notices, only those about a fight of the guild show a time, because they are soon out of date.
        var bHasTime = bIsMessage || vInfo.a_eShowKind is SHOW_KIND.Guild_Attack or SHOW_KIND.Guild_Help;

        SetLog(FormatKeyOf(vInfo), vInfo.a_strMSG);
        m_vWriteTime = vInfo.a_vWriteTime;
        m_lPartnerNo = vInfo.a_lPartnerNo;
        SetTimeLabel();
        m_vHead.Owner.SetActive(bHasTime);
        PlaceText(fTop: bHasTime ? HeadHeight : 0, bHasBackground: bIsMessage);

        var strName = bIsMessage ? ColourTags.Escape(vInfo.a_strWritter) : "";
        if (bOwn)
            SetMyChatPosition(strName);
        else
            SetTargetChatPosition(strName);
    }

    /// <summary>Shows the player's own name, and moves the message to the right.</summary>
    public void SetMyChatPosition(string strName)
    {
        ShowName(m_vMyNickName, m_vTargetNickName, strName);
        m_vHead.Align = new Vector2(1, 0.5f);
        m_vUI.SpriteName = "row_hover";

        var vFreeSpace = new Vector3(Owner.Get<Widget>()!.Width - m_vUI.Width, 0, 0);
        m_vUI.Owner.LocalPosition += vFreeSpace;
        m_vChatItem.Owner.LocalPosition += vFreeSpace;
    }

    /// <summary>Shows the name of another player above the message.</summary>
    public void SetTargetChatPosition(string strName) => ShowName(m_vTargetNickName, m_vMyNickName, strName);

    public void SetLog(string strKEY, string strMSG) => ResetFormatKEY(m_vChatItem, strKEY, strMSG);

    public float CalcHeight() => Owner.Get<Widget>()!.Height;

    /// <summary>Shows how long ago the line was written.</summary>
    public void SetTimeLabel() => KQ_WhisperRoomCtrl.ShowAge(m_vDateTime, KQ_ChatInfo.AgeOf(m_vWriteTime));

    private static string FormatKeyOf(KQ_ChatInfo vInfo) =>
        vInfo.a_eShowType switch
        {
            SHOW_TYPE.None => KQ_ChatInfo.TextKeyOf(vInfo.a_eType),
            SHOW_TYPE.Announce or SHOW_TYPE.Friend => "text_key_chat_filter_show_off_notice_msg",
            _ => "text_key_chat_filter_show_off_msg",
        };

    /// <summary>Shows the name with one of the two labels, and hides the other label.</summary>
    private static void ShowName(Label vUsed, Label vOther, string strName)
    {
        vUsed.Text = strName;
        vUsed.Owner.SetActive(strName != "");
        vOther.Owner.SetActive(false);
    }

    /// <summary>Places the text and its background below the names, and makes the row as high as both.</summary>
    /// <param name="fTop">Height of the names.</param>
    private void PlaceText(float fTop, bool bHasBackground)
    {
        var vPadding = Padding with { Y = bHasBackground ? Padding.Y : 0 };
        m_vUI.Enabled = bHasBackground;
        m_vUI.Size = m_vChatItem.TextSize + 2 * vPadding;
        m_vUI.Owner.LocalPosition += new Vector3(0, -fTop, 0);
        m_vChatItem.Owner.LocalPosition += new Vector3(vPadding.X, -fTop - vPadding.Y, 0);
        Owner.Get<Widget>()!.Height = m_vUI.Height + fTop;
    }
}

/// <summary>Row for a private conversation in the list of whispers.</summary>
public class KQ_WhisperRoomCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vMessage = null!;

    [Needed]
    public Label m_vNickName = null!;

    [Needed]
    public Label m_vDateTime = null!;

    /// <summary>Mark for unread whispers.</summary>
    [Needed]
    public SceneObject m_vNew = null!;

    public KQ_WhisperRoom? a_vRoom { get; private set; }

    private static KQ_ChatCtrl? Window => CurrentScreen?.a_vChattingCTRL;

    /// <summary>Shows how long ago something was written. Within the first hour, this is a number of minutes.</summary>
    public static void ShowAge(Label vLabel, TimeSpan vAge)
    {
        if (vAge.TotalHours < 1)
            vLabel.SetNumbers("text_key_chat_datetime", vAge.Minutes);
        else
            vLabel.SetFormat("text_key_ui_format_ago", TextFormatter.DurationInMinutes(vAge));
    }

    public void ResetINFO(KQ_WhisperRoom vRoom)
    {
        a_vRoom = vRoom;
        m_vNew.SetActive(vRoom.a_btNew != 0);
        m_vMessage.Text = ColourTags.Escape(vRoom.a_strFinalMSG);
        m_vNickName.Text = ColourTags.Escape(vRoom.a_strFinalNickName);
        ShowAge(m_vDateTime, KQ_ChatInfo.AgeOf(vRoom.a_dtFinalWriteTime));
    }

    public void OnClick() => Window.OrNull()?.OnWhisperRoomEnter(a_vRoom);

    public void OnDelete() => Window.OrNull()?.OnDeleteRoom(a_vRoom);
}

/// <summary>A digit on one of the wheels with which the player chooses a channel.</summary>
public class KQ_ChattingChannelSelectorCtrl : KQ_SimpleComp
{
    public byte m_btSelectNumber;

    public byte a_btSelectNumber => m_btSelectNumber;

    /// <summary>Returns the object of this digit if it is the searched digit, otherwise null.</summary>
    public SceneObject? IsNumber(int iIndex) => iIndex == m_btSelectNumber ? Owner : null;
}
