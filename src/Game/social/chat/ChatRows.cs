namespace Orvane.Game;

/// <summary>
/// One line in the chat window: a player's words under his name, his own on the right, or a notice across the width.
/// </summary>
public class KQ_ChatItemCtrl : KQ_SimpleComp
{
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

    /// <summary>Holds names and age.</summary>
    [Needed]
    public Table m_vHead = null!;

    /// <summary>The plate under a player's words.</summary>
    [Needed]
    public Sprite m_vUI = null!;

    private DateTime m_vWriteTime;

    public void Show(KQ_ChatInfo vInfo, bool bOwn)
    {
        var bPlain = vInfo.a_eShowType == SHOW_TYPE.None;
        var bDated = bPlain || vInfo.a_eShowKind is SHOW_KIND.Guild_Attack or SHOW_KIND.Guild_Help;
        SetLog(
            bPlain ? KQ_ChatInfo.TextKeyOf(vInfo.a_eType)
                : vInfo.a_eShowType is SHOW_TYPE.Announce or SHOW_TYPE.Friend
                    ? "text_key_chat_filter_show_off_notice_msg"
                : "text_key_chat_filter_show_off_msg",
            vInfo.a_strMSG
        );
        m_vWriteTime = vInfo.a_vWriteTime;
        SetTimeLabel();
        m_vHead.Owner.SetActive(bDated);

        var vPadding = Padding with { Y = bPlain ? Padding.Y : 0 };
        var fTop = bDated ? HeadHeight : 0;
        m_vUI.Enabled = bPlain;
        m_vUI.Size = m_vChatItem.TextSize + 2 * vPadding;
        m_vUI.Owner.LocalPosition += new Vector3(0, -fTop, 0);
        m_vChatItem.Owner.LocalPosition += new Vector3(vPadding.X, -fTop - vPadding.Y, 0);
        Owner.Get<Widget>()!.Height = m_vUI.Height + fTop;

        var strName = bPlain
            ? Localization.Format(KQ_ChatInfo.NameKeyOf(vInfo.a_eType), ColourTags.Escape(vInfo.a_strWritter))
            : "";
        if (bPlain && bOwn)
            SetMyChatPosition(strName);
        else
            SetTargetChatPosition(strName);
    }

    /// <summary>Moves words and name to the right.</summary>
    public void SetMyChatPosition(string strName)
    {
        ShowName(m_vMyNickName, m_vTargetNickName, strName);
        m_vHead.Align = new Vector2(1, 0.5f);
        m_vUI.SpriteName = "row_hover";
        var vAside = new Vector3(Owner.Get<Widget>()!.Width - m_vUI.Width, 0, 0);
        m_vUI.Owner.LocalPosition += vAside;
        m_vChatItem.Owner.LocalPosition += vAside;
    }

    public void SetTargetChatPosition(string strName) => ShowName(m_vTargetNickName, m_vMyNickName, strName);

    public void SetLog(string strKEY, string strMSG) => ResetFormatKEY(m_vChatItem, strKEY, strMSG);

    public float CalcHeight() => Owner.Get<Widget>()!.Height;

    public void SetTimeLabel() => KQ_WhisperRoomCtrl.ShowAge(m_vDateTime, KQ_ChatInfo.AgeOf(m_vWriteTime));

    private static void ShowName(Label vUsed, Label vOther, string strName)
    {
        vUsed.Text = strName;
        vUsed.Owner.SetActive(strName != "");
        vOther.Owner.SetActive(false);
    }
}

/// <summary>One conversation in the list of whispers.</summary>
public class KQ_WhisperRoomCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vMessage = null!;

    [Needed]
    public Label m_vNickName = null!;

    [Needed]
    public Label m_vDateTime = null!;

    [Needed]
    public SceneObject m_vNew = null!;

    public KQ_WhisperRoom? a_vRoom { get; private set; }

    private static KQ_ChatCtrl? Window => CurrentScreen?.a_vChattingCTRL;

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

/// <summary>One digit of a wheel for the channel's number.</summary>
public class KQ_ChattingChannelSelectorCtrl : KQ_SimpleComp
{
    public byte m_btSelectNumber;

    public byte a_btSelectNumber => m_btSelectNumber;

    public SceneObject? IsNumber(int iIndex) => iIndex == m_btSelectNumber ? Owner : null;
}
