namespace Orvane.Game;

/// <summary>One line in the chat window: a player's words under his name, his own on the right, or a notice across the width.</summary>
public class KQ_ChatItemCtrl : KQ_SimpleComp
{
    private const float HeadHeight = 22;

    private static readonly Vector2 Padding = new(12, 6);

    [Needed] public Label m_vChatItem = null!;
    [Needed] public Label m_vTargetNickName = null!;
    [Needed] public Label m_vMyNickName = null!;
    [Needed] public Label m_vDateTime = null!;

    /// <summary>Holds names and age.</summary>
    [Needed] public Table m_vHead = null!;

    /// <summary>The plate under a player's words.</summary>
    [Needed] public Sprite m_vUI = null!;

    private DateTime m_vWriteTime;

    public void Show(KQ_ChatInfo vInfo, bool bOwn)
    {
        var bPlain = vInfo.a_eShowType == SHOW_TYPE.None;
        var bDated = bPlain || vInfo.a_eShowKind is SHOW_KIND.Guild_Attack or SHOW_KIND.Guild_Help;
        bOwn &= bPlain;
        SetLog(
            bPlain ? KQ_ChatInfo.TextKeyOf(vInfo.a_eType)
            : vInfo.a_eShowType is SHOW_TYPE.Announce or SHOW_TYPE.Friend ? "text_key_chat_filter_show_off_notice_msg"
            : "text_key_chat_filter_show_off_msg",
            vInfo.a_strMSG);
        ResetFormatKEY(
            bOwn ? m_vMyNickName : m_vTargetNickName, KQ_ChatInfo.NameKeyOf(vInfo.a_eType), ColourTags.Quote(vInfo.a_strWritter));
        m_vMyNickName.Owner.SetActive(bOwn);
        m_vTargetNickName.Owner.SetActive(bPlain && !bOwn);
        m_vHead.Owner.SetActive(bDated);
        m_vHead.Align = new Vector2(bOwn ? 1 : 0, 0.5f);
        m_vWriteTime = vInfo.a_vWriteTime;
        ShowAge();

        var vRow = Owner.Get<Widget>()!;
        (m_vUI.Enabled, m_vUI.SpriteName) = (bPlain, bOwn ? "row_hover" : "row");
        m_vUI.Size = m_vChatItem.TextSize + 2 * Padding with { Y = bPlain ? Padding.Y : 0 };
        var vCorner = new Vector3(bOwn ? vRow.Width - m_vUI.Width : 0, bDated ? -HeadHeight : 0, 0);
        m_vUI.Owner.LocalPosition += vCorner;
        m_vChatItem.Owner.LocalPosition += vCorner + new Vector3(Padding.X, bPlain ? -Padding.Y : 0, 0);
        vRow.Height = m_vUI.Height - vCorner.Y;
    }

    public void SetLog(string strKEY, string strMSG) => ResetFormatKEY(m_vChatItem, strKEY, strMSG);

    public float CalcHeight() => Owner.Get<Widget>()!.Height;

    public void ShowAge() => m_vDateTime.Text = KQ_ChatInfo.AgeOf(m_vWriteTime);
}

/// <summary>One conversation in the list of whispers.</summary>
public class KQ_WhisperRoomCtrl : KQ_SimpleComp
{
    [Needed] public Label m_vMessage = null!;
    [Needed] public Label m_vNickName = null!;
    [Needed] public Label m_vDateTime = null!;
    [Needed] public SceneObject m_vNew = null!;

    public KQ_WhisperRoom? a_vRoom { get; private set; }

    private static KQ_ChatCtrl? Window => Screen?.a_vChattingCTRL;

    public void ResetINFO(KQ_WhisperRoom vRoom)
    {
        a_vRoom = vRoom;
        m_vNew.SetActive(vRoom.a_btNew != 0);
        m_vMessage.Text = ColourTags.Quote(vRoom.a_strFinalMSG);
        m_vNickName.Text = ColourTags.Quote(vRoom.a_strFinalNickName);
        m_vDateTime.Text = KQ_ChatInfo.AgeOf(vRoom.a_dtFinalWriteTime);
    }

    public void OnClick() => Window.OrNone()?.OnWhisperRoomEnter(a_vRoom);

    public void OnDelete() => Window.OrNone()?.OnDeleteRoom(a_vRoom);
}

/// <summary>One digit of a wheel for the channel's number.</summary>
public class KQ_ChattingChannelSelectorCtrl : KQ_SimpleComp
{
    public byte m_btSelectNumber;

    public byte a_btSelectNumber => m_btSelectNumber;

    public SceneObject? IsNumber(int iIndex) => iIndex == m_btSelectNumber ? Owner : null;
}
