using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The guild's board, newest first, and the window in which an entry is written.</summary>
public class KQ_GuildNoticeInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    /// <summary>A shorter page is the last.</summary>
    public const int kOnePageMaxItem = KQ_GuildNotice.PageLength;

    private const int kFirstPage = 1;

    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vPageLabel = null!;

    // The writing window lies over the whole screen, so the scene binds it and not the tab's template.
    public SceneObject m_vWritingPanel = null!;
    public Toggle m_vEntryTypeCheckBox = null!;
    public TextField m_vTitleInput = null!,
        m_vBodyInput = null!;

    // The keys that have loaded the pages up to the one that is shown. They change only when a page has come.
    private readonly List<int> m_vPage = [KQ_GuildNotice.NewestPage];
    private int m_iNextNo;
    private int m_iLatestNo;

    // What stands in the writing window because its answer never came.
    private KQ_GuildNotice? m_vReturned;

    private static bool MayPin => OwnPosition >= KQ_GuildMemberPositionType.subowner;

    private bool IsBlank => m_vTitleInput.Text + m_vBodyInput.Text == "";

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView != null && a_vGUILD != null)
            RequestNoticeList(KQ_GuildNotice.NewestPage);
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iGuildPostNews);
        hash.Add((long)OwnPosition);
    }

    /// <summary>
    /// Another member has posted or deleted, or the player's own rights have changed. The page stays until its newer
    /// state has come.
    /// </summary>
    public void Redraw()
    {
        OfferToPin();
        Request(
            Account.DoAPI_LOAD_GUILD_NOTICE(
                m_vPage[^1],
                CreateEventDelegate(this, nameof(OnNewsOfPage), m_vPage[^1], null)
            )
        );
    }

    public void OnNewsOfPage(int iKey, KQ_GuildNotice[] vNotices)
    {
        // Or the player has turned the page meanwhile.
        if (iKey == m_vPage[^1])
            UpdateLIST(vNotices, bSamePage: true);
    }

    public override void EndInnerFrame()
    {
        m_vList.Clear();
        m_vWritingPanel.SetActive(false);
    }

    public void RequestNoticeList(int iKey) =>
        Request(
            Account.DoAPI_LOAD_GUILD_NOTICE(iKey, CreateEventDelegate(this, nameof(OnResponseNoticeList), iKey, null))
        );

    public void OnResponseNoticeList(int iKey, KQ_GuildNotice[] vNotices)
    {
        m_vPage.RemoveAll(iLater => iLater <= iKey);
        m_vPage.Add(iKey);
        ResetFormatKEY(m_vPageLabel, PlainFormatKey, m_vPage.Count);
        ResetLocalizeKEY(
            m_vList.m_vEmpty,
            m_vPage.Count == kFirstPage ? "text_key_guild_no_posts" : "text_key_guild_no_older_posts"
        );
        UpdateLIST(vNotices);
    }

    public void DoResponseEntry(KQ_GuildNotice[] vNotices) => OnResponseNoticeList(KQ_GuildNotice.NewestPage, vNotices);

    public void DoTryNextPage()
    {
        if (m_vList.Count >= kOnePageMaxItem)
            RequestNoticeList(m_iNextNo);
        else
            ShowBriefMessage("text_key_ui_rank_last_page");
    }

    public void DoTryPrevPage()
    {
        if (m_vPage.Count > kFirstPage)
            RequestNoticeList(m_vPage[^2]);
        else
            ShowBriefMessage("text_key_ui_rank_first_page");
    }

    /// <summary>Opens the writing window, with what was begun in it.</summary>
    public void ResetEntryType()
    {
        m_vWritingPanel.SetActive(true);
        (m_vTitleInput.MaxLength, m_vBodyInput.MaxLength) = (KQ_GuildNotice.LongestTitle, KQ_GuildNotice.LongestBody);
        if (IsBlank || !MayPin)
            m_vEntryTypeCheckBox.SetSilently(false);
        OfferToPin();
        m_vTitleInput.Focus();
    }

    public void OnClickNoticeEntry()
    {
        var bPinned = m_vEntryTypeCheckBox.Value && MayPin;

        var vNotice = new KQ_GuildNotice
        {
            a_eType = bPinned ? KQ_GuildNoticeType.Notice : KQ_GuildNoticeType.Normal,
            a_lAccNo = Account.a_lSerialNO,
            a_strWriterName = Account.a_strNickName,
            a_strTitle = m_vTitleInput.Text.Trim(),
            a_strBody = m_vBodyInput.Text.Trim(),
        };
        if (vNotice.a_strTitle == "" || vNotice.a_strBody == "")
        {
            ShowBriefMessage("text_key_ui_guildnotice_wrining_001");
            return;
        }

        // The same words are replaced where they are newer than the entry that is named here: the last that the writer
        // has seen, or had seen when he first tried, since the board may have shown his own words meanwhile.
        var bAgain = (m_vReturned?.a_strTitle, m_vReturned?.a_strBody) == (vNotice.a_strTitle, vNotice.a_strBody);
        vNotice.a_iSeqNo = (bAgain ? m_vReturned?.a_iSeqNo : null) ?? m_iLatestNo;
        m_vWritingPanel.SetActive(false);
        Request(Post(vNotice));
    }

    public void DoNoticeDelete(KQ_GuildNotice vNotice) =>
        Request(
            Account.DoAPI_SAVE_GUILD_NOTICE(
                vNotice,
                KQ_GuildNoticeAction.Remove,
                CreateEventDelegate(this, nameof(DoResponseEntry))
            )
        );

    private void OfferToPin() => m_vEntryTypeCheckBox.Owner.Get<Button>()!.Usable = MayPin;

    /// <summary>Pinned notices stand out of order, so the next page begins below the last plain post.</summary>
    private void UpdateLIST(KQ_GuildNotice[] vNotices, bool bSamePage = false)
    {
        if (m_vPage.Count == kFirstPage)
            m_iLatestNo = vNotices.Select(vNotice => vNotice.a_iSeqNo).DefaultIfEmpty().Max();
        m_iNextNo = Array.FindLast(vNotices, vNotice => vNotice.a_eType == KQ_GuildNoticeType.Normal)?.a_iSeqNo ?? 0;
        m_vList.Show(
            KQ_Constant.m_strGuildNoticeItem,
            vNotices,
            (KQ_GuildNoticeItemCtrl vRow, KQ_GuildNotice vNotice) =>
                vRow.ResetNotice(vNotice, CreateEventDelegate(this, nameof(DoNoticeDelete), vNotice)),
            bSamePage
        );
    }

    /// <summary>
    /// The window is free for the next entry at once. What can't be posted comes back, unless another has been begun.
    /// </summary>
    private IEnumerator Post(KQ_GuildNotice vNotice)
    {
        m_vTitleInput.Text = m_vBodyInput.Text = "";
        m_vReturned = null;
        var onPosted = CreateEventDelegate(this, nameof(DoResponseEntry), [null]);
        yield return Account.DoAPI_SAVE_GUILD_NOTICE(vNotice, KQ_GuildNoticeAction.Entry, onPosted);
        if (onPosted?.Values[0] != null || !this.Exists() || !IsBlank)
            yield break;

        m_vReturned = vNotice;
        (m_vTitleInput.Text, m_vBodyInput.Text) = (vNotice.a_strTitle, vNotice.a_strBody);
        m_vEntryTypeCheckBox.SetSilently(vNotice.a_eType == KQ_GuildNoticeType.Notice);
    }
}
