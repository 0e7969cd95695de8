using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Tab with the guild's board, which shows the newest posts first, and the window in which a member writes a post.
/// </summary>
public class KQ_GuildNoticeInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    /// <summary>Number of posts on a full page. A shorter page is the last one.</summary>
    public const int kOnePageMaxItem = KQ_GuildNotice.PageLength;

    private const int kFirstPage = 1;

    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vPageLabel = null!;

    // The writing window covers the whole screen. So it is part of the scene, which sets these fields, and not of the
    // tab's template.
    public SceneObject m_vWritingPanel = null!;
    public Toggle m_vEntryTypeCheckBox = null!;
    public TextField m_vTitleInput = null!,
        m_vBodyInput = null!;

    // Start numbers of all pages from the newest page to the shown one. A page contains the posts below its start
    // number.
    private readonly List<int> m_vPage = [KQ_GuildNotice.NewestPage];

    // Start number of the next page.
    private int m_iNextNo;

    // Number of the newest post that the player has seen. If the board already contains the same post with a higher
    // number, the service replaces it. So a post that is sent again, because only the reply was lost, appears once.
    private int m_iLatestNo;

    /// <summary>True if the player's position allows them to pin posts to the top of the board.</summary>
    private static bool MayPin => OwnPosition >= KQ_GuildMemberPositionType.subowner;

    /// <summary>True if the writing window is empty.</summary>
    private bool IsBlank => m_vTitleInput.Text + m_vBodyInput.Text == "";

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView != null && a_vGUILD != null)
            RequestNoticeList(KQ_GuildNotice.NewestPage);
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iGuildPostVersion);
        hash.Add((long)OwnPosition);
    }

    /// <summary>
    /// Loads the page again after another member has added or deleted a post, or the player's position has changed. The
    /// old page stays until the reply has come.
    /// </summary>
    public void Redraw()
    {
        UpdatePinButton();
        var iStartNo = m_vPage[^1];
        var onLoaded = CreateEventDelegate(this, nameof(OnPageReloaded), iStartNo, null);
        StartRequest(Account.DoAPI_LOAD_GUILD_NOTICE(iStartNo, onLoaded));
    }

    /// <summary>Shows the new posts of a page, unless the player has turned to another page meanwhile.</summary>
    public void OnPageReloaded(int iStartNo, KQ_GuildNotice[] vNotices)
    {
        if (iStartNo == m_vPage[^1])
            UpdateLIST(vNotices, bSamePage: true);
    }

    public override void EndInnerFrame()
    {
        m_vList.Clear();
        m_vWritingPanel.SetActive(false);
    }

    /// <summary>Loads the page with the newest posts below a number.</summary>
    public void RequestNoticeList(int iStartNo)
    {
        var onLoaded = CreateEventDelegate(this, nameof(OnResponseNoticeList), iStartNo, null);
        StartRequest(Account.DoAPI_LOAD_GUILD_NOTICE(iStartNo, onLoaded));
    }

    /// <summary>Turns to the loaded page, which contains the posts below a start number.</summary>
    public void OnResponseNoticeList(int iStartNo, KQ_GuildNotice[] vNotices)
    {
        // m_vPage has the start numbers of all pages up to the shown one, such as 100, 90, 80. If the player has turned
        // back, the loaded page becomes the last of them again.
        m_vPage.RemoveAll(iPageStart => iPageStart <= iStartNo);
        m_vPage.Add(iStartNo);

        var iPage = m_vPage.Count;
        ResetFormatKEY(m_vPageLabel, PlainFormatKey, iPage);
        ResetLocalizeKEY(
            m_vList.m_vEmpty,
            iPage == kFirstPage ? "text_key_guild_no_posts" : "text_key_guild_no_older_posts"
        );
        UpdateLIST(vNotices);
    }

    /// <summary>Shows the newest page after the player has added or deleted a post.</summary>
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

    /// <summary>Opens the writing window. A post that the player has begun earlier is still in it.</summary>
    public void ResetEntryType()
    {
        m_vWritingPanel.SetActive(true);
        m_vTitleInput.MaxLength = KQ_GuildNotice.MaxTitleLength;
        m_vBodyInput.MaxLength = KQ_GuildNotice.MaxBodyLength;
        if (IsBlank || !MayPin)
            m_vEntryTypeCheckBox.SetSilently(false);

        UpdatePinButton();
        m_vTitleInput.Focus();
    }

    /// <summary>Sends the written post and closes the window, if the post has a title and a text.</summary>
    public void OnClickNoticeEntry()
    {
        var bPinned = m_vEntryTypeCheckBox.Value && MayPin;
        var vNotice = new KQ_GuildNotice
        {
            a_eType = bPinned ? KQ_GuildNoticeType.Notice : KQ_GuildNoticeType.Normal,

            // The number of the newest known post. By it, the service recognises a post that is sent twice.
            a_iSeqNo = m_iLatestNo,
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

        m_vWritingPanel.SetActive(false);
        StartRequest(Post(vNotice));
    }

    public void DoNoticeDelete(KQ_GuildNotice vNotice) =>
        StartRequest(
            Account.DoAPI_SAVE_GUILD_NOTICE(
                vNotice,
                KQ_GuildNoticeAction.Remove,
                CreateEventDelegate(this, nameof(DoResponseEntry))
            )
        );

    /// <summary>Enables the checkbox that pins a post only if the player may do that.</summary>
    private void UpdatePinButton() => m_vEntryTypeCheckBox.Owner.Get<Button>()!.Usable = MayPin;

    /// <summary>Shows the posts of a page, and remembers where the next page begins.</summary>
    private void UpdateLIST(KQ_GuildNotice[] vNotices, bool bSamePage = false)
    {
        if (m_vPage.Count == kFirstPage)
            m_iLatestNo = vNotices.Select(vNotice => vNotice.a_iSeqNo).DefaultIfEmpty().Max();

        // Pinned posts are not sorted by number, so the next page begins below the last normal post.
        var vLastPost = Array.FindLast(vNotices, vNotice => vNotice.a_eType == KQ_GuildNoticeType.Normal);
        m_iNextNo = vLastPost?.a_iSeqNo ?? 0;

        m_vList.Show(
            KQ_Constant.m_strGuildNoticeItem,
            vNotices,
            (KQ_GuildNoticeItemCtrl vRow, KQ_GuildNotice vNotice) =>
                vRow.ResetNotice(vNotice, CreateEventDelegate(this, nameof(DoNoticeDelete), vNotice)),
            bSamePage
        );
    }

    /// <summary>
    /// Sends a post. The writing window is emptied at once, so that the player can write the next one. If sending
    /// fails, the post comes back into the window, unless the player has begun another one meanwhile.
    /// </summary>
    private IEnumerator Post(KQ_GuildNotice vNotice)
    {
        m_vTitleInput.Text = "";
        m_vBodyInput.Text = "";

        // If the service accepts the post, the argument of the callback changes from null to the newest posts.
        var onPosted = CreateEventDelegate(this, nameof(DoResponseEntry), [null]);
        yield return Account.DoAPI_SAVE_GUILD_NOTICE(vNotice, KQ_GuildNoticeAction.Entry, onPosted);
        var isPosted = onPosted?.Values[0] != null;
        if (isPosted || !this.Exists() || !IsBlank)
            yield break;

        m_vTitleInput.Text = vNotice.a_strTitle;
        m_vBodyInput.Text = vNotice.a_strBody;
        m_vEntryTypeCheckBox.SetSilently(vNotice.a_eType == KQ_GuildNoticeType.Notice);
    }
}
