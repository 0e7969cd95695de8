using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Cell of the list in which the player chooses the mark, frame or colours of a new guild's symbol.</summary>
public class KQ_GuildSymbolItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vSprite = null!,
        m_vColor = null!;

    [Needed]
    public Button m_vButton = null!;

    private Callback? m_vSelectDelegate;

    /// <summary>Shows a colour, mark or frame, depending on the type of the table row.</summary>
    /// <param name="vSelectDelegate">Runs when the player clicks the cell.</param>
    public void ResetITEM(KQ_ChartData vRow, bool bSelected, Callback? vSelectDelegate)
    {
        m_vSelectDelegate = vSelectDelegate;
        m_vButton.Chosen = bSelected;

        var bIsColour = vRow is KQ_GuildSymbolColorData;
        m_vColor.Owner.SetActive(bIsColour);
        m_vSprite.Owner.SetActive(!bIsColour);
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

/// <summary>Row for a post on the guild's board. Its height depends on the length of the text.</summary>
public class KQ_GuildNoticeItemCtrl : KQ_SimpleComp
{
    /// <summary>Height of everything in the row except the text of the post.</summary>
    private const float AboveAndBelowBody = 76;

    private const string PinnedPostKey = "text_key_ui_guildnotice_type001";
    private const string NormalPostKey = "text_key_ui_guildnotice_type002";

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

    /// <summary>Shows a post. Its writer and the guild's owner also see a button that deletes it.</summary>
    /// <param name="vDeleteNotify">Deletes the post. Runs when the player has confirmed that.</param>
    public void ResetNotice(KQ_GuildNotice vNotice, Callback? vDeleteNotify)
    {
        m_vNoticeData = vNotice;
        m_vNoticeDeleteNotify = vDeleteNotify;

        var bIsOwner = OwnPosition == KQ_GuildMemberPositionType.owner;
        var bIsWriter = vNotice.a_lAccNo == Account.a_lSerialNO;
        m_vCloseBtn.SetActive(bIsOwner || bIsWriter);
        ResetTitle(vNotice);
        ResetBody(vNotice);
    }

    /// <summary>
    /// Asks the player whether to delete the post. The callback belongs to the board and not to this row, because the
    /// row is replaced if another member posts while the question is open.
    /// </summary>
    public void OnDeleteNotice() =>
        AskAboutLoss(m_vNoticeDeleteNotify, "text_key_ui_guildnotice_delete_format", m_vNoticeData.a_strTitle);

    public void DoDeleteNotice() => ExecDelegate(m_vNoticeDeleteNotify);

    /// <summary>Shows kind, title, writer and age of the post.</summary>
    private void ResetTitle(KQ_GuildNotice vNotice)
    {
        var bPinned = vNotice.a_eType == KQ_GuildNoticeType.Notice;
        m_vPlate.SpriteName = bPinned ? "row_on" : "row";
        m_vType.Colour = Theme.Colours[bPinned ? "accent" : "text3"];
        ResetFormatKEY(m_vType, bPinned ? PinnedPostKey : NormalPostKey);
        ResetFormatKEY(m_vTitle, PlainFormatKey, vNotice.a_strTitle);
        ResetFormatKEY(m_vWriter, PlainFormatKey, vNotice.a_strWriterName);
        var vAge = TimeSpan.FromSeconds(vNotice.a_iWriteSecond);
        TextFormatter.ShowAgo(
            m_vTime,
            vAge,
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
