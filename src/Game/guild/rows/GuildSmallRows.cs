using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>One cell of the symbol picker: a mark, a frame or a colour.</summary>
public class KQ_GuildSymbolItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vSprite = null!,
        m_vColor = null!;

    [Needed]
    public Button m_vButton = null!;

    private Callback? m_vSelectDelegate;

    public void ResetITEM(KQ_ChartData vRow, bool bSelected, Callback? vSelectDelegate)
    {
        (m_vSelectDelegate, m_vButton.Chosen) = (vSelectDelegate, bSelected);
        m_vColor.Owner.SetActive(vRow is KQ_GuildSymbolColorData);
        m_vSprite.Owner.SetActive(vRow is not KQ_GuildSymbolColorData);
        switch (vRow)
        {
            case KQ_GuildSymbolColorData vColour:
                m_vColor.Colour = vColour.a_vColor;
                break;
            case KQ_GuildSymbolMarkData vMark:
                m_vSprite.SpriteName = vMark.a_strMarkSpriteName;
                break;
            case KQ_GuildSymbolFrameData vFrame:
                m_vSprite.SpriteName = vFrame.a_strFrameSpriteName;
                break;
        }
    }

    public void OnClickITEM() => ExecDelegate(m_vSelectDelegate);
}

/// <summary>One entry of the board, as high as its text.</summary>
public class KQ_GuildNoticeItemCtrl : KQ_SimpleComp
{
    private const float AboveAndBelowBody = 76;

    private static readonly string[] m_strTypeKEYs =
    [
        "text_key_ui_guildnotice_type001",
        "text_key_ui_guildnotice_type002",
    ];

    [Needed]
    public Sprite m_vPlate = null!;

    [Needed]
    public Label m_vType = null!,
        m_vTitle = null!,
        m_vWriter = null!,
        m_vTime = null!,
        m_vBody = null!;

    [Needed]
    public SceneObject m_vCloseBtn = null!;

    private KQ_GuildNotice m_vNoticeData = new();
    private Callback? m_vNoticeDeleteNotify;

    public KQ_GuildNotice a_vNoticeDATA => m_vNoticeData;

    public void ResetNotice(KQ_GuildNotice vNotice, Callback? vDeleteNotify)
    {
        (m_vNoticeData, m_vNoticeDeleteNotify) = (vNotice, vDeleteNotify);
        m_vCloseBtn.SetActive(
            OwnPosition == KQ_GuildMemberPositionType.owner || vNotice.a_lAccNo == Account.a_lSerialNO
        );
        ResetTitle(vNotice);
        ResetBody(vNotice);
    }

    /// <summary>The answer goes past this row, which makes way when another member posts meanwhile.</summary>
    public void OnDeleteNotice() =>
        AskToConfirm(m_vNoticeDeleteNotify, "text_key_ui_guildnotice_delete_format", m_vNoticeData.a_strTitle);

    public void DoDeleteNotice() => ExecDelegate(m_vNoticeDeleteNotify);

    private void ResetTitle(KQ_GuildNotice vNotice)
    {
        var bPinned = vNotice.a_eType == KQ_GuildNoticeType.Notice;
        m_vPlate.SpriteName = bPinned ? "row_on" : "row";
        m_vType.Colour = Theme.Colours[bPinned ? "accent" : "text3"];
        ResetFormatKEY(m_vType, m_strTypeKEYs[bPinned ? 0 : 1]);
        ResetFormatKEY(m_vTitle, PlainFormatKey, vNotice.a_strTitle);
        ResetFormatKEY(m_vWriter, PlainFormatKey, vNotice.a_strWriterName);
        TextFormatter.ShowAgo(
            m_vTime,
            TimeSpan.FromSeconds(vNotice.a_iWriteSecond),
            "text_key_ui_format_before_of_day",
            "text_key_ui_format_before_of_hour",
            "text_key_ui_format_before_of_minute"
        );
    }

    private void ResetBody(KQ_GuildNotice vNotice)
    {
        ResetFormatKEY(m_vBody, PlainFormatKey, vNotice.a_strBody);
        m_vPlate.Size = m_vPlate.Size with { Y = m_vBody.Bounds.Size.Y + AboveAndBelowBody };
    }
}
