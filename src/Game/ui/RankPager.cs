namespace Orvane.Game;

/// <summary>
/// Turns the pages of a ranking, which are loaded from the service one by one. If the player turns pages faster than
/// they load, only the last one is shown.
/// </summary>
public sealed class RankPager : Component
{
    /// <summary>Shows the number of the page.</summary>
    [Needed]
    public Label m_vNumber = null!;

    // Creates the web call that loads a page.
    private Func<int, IEnumerator?>? m_loadPage;

    private int m_iShownPage;

    // Number of rows on the shown page.
    private int m_iRowCount;

    private bool m_bIsOnlyPage;

    private bool m_bLoading;

    // True if a page has been requested since the last web call was sent.
    private bool m_bOutdated;

    /// <summary>Index of the page that is loading, or else of the page that is shown. The first page is 0.</summary>
    public int Page { get; private set; }

    /// <summary>
    /// True if the last reply brought the page that was shown already. The list then stays scrolled where it is.
    /// </summary>
    public bool IsSamePageReloaded { get; private set; }

    /// <summary>Starts to show a ranking.</summary>
    /// <param name="load">
    /// Returns the web call for a page. The code that handles its reply must call <see cref="TryShowPage"/> before it
    /// shows the rows.
    /// </param>
    /// <param name="iPage">The page that is shown first.</param>
    public void Open(Func<int, IEnumerator?> load, int iPage = 0)
    {
        m_loadPage = load;
        m_iShownPage = iPage;
        m_iRowCount = 0;
        m_vNumber.Text = FieldText.Format(iPage + 1);
        Load(iPage);
    }

    public void Reload() => Load(Page);

    /// <summary>Turns to the previous page, or tells the player that this is the first one.</summary>
    public void Previous()
    {
        if (Page > 0)
            Load(Page - 1);
        else
            GuildUiHelper.ShowMessage("text_key_ui_rank_first_page");
    }

    /// <summary>Turns to the next page, or tells the player that this is the last one.</summary>
    public void Next()
    {
        // Only the reply shows whether there is another page.
        if (m_bLoading)
            return;

        var bIsFull = m_iRowCount >= KQ_Constant.m_iRankPageLength;
        if (bIsFull && !m_bIsOnlyPage)
            Load(Page + 1);
        else
            GuildUiHelper.ShowMessage("text_key_ui_rank_last_page");
    }

    /// <summary>
    /// Shows the number of the loaded page. Returns false if the player has turned to another page meanwhile, or if the
    /// page is empty because the previous one was the last.
    /// </summary>
    /// <param name="iRows">The number of rows in the reply.</param>
    /// <param name="bIsOnlyPage">True if there is no other page, even if this one is full.</param>
    public bool TryShowPage(int iRows, bool bIsOnlyPage = false)
    {
        if (m_bOutdated)
            return false;

        if (iRows == 0 && Page > m_iShownPage)
        {
            GuildUiHelper.ShowMessage("text_key_ui_rank_last_page");
            return false;
        }

        // The list asks this to decide whether it stays scrolled where it is.
        var bHasShownRows = m_iRowCount > 0;
        IsSamePageReloaded = bHasShownRows && Page == m_iShownPage;
        m_iShownPage = Page;
        m_iRowCount = iRows;
        m_bIsOnlyPage = bIsOnlyPage;
        m_vNumber.Text = FieldText.Format(Page + 1);
        return true;
    }

    private void Load(int iPage)
    {
        Page = iPage;
        m_bOutdated = true;
        if (!m_bLoading)
            Start(LoadUntilCurrent());
    }

    /// <summary>Loads the player's page, and loads again if they have turned to another page meanwhile.</summary>
    private IEnumerator LoadUntilCurrent()
    {
        m_bLoading = true;
        while (m_bOutdated)
        {
            m_bOutdated = false;
            var vCall = m_loadPage?.Invoke(Page);
            if (vCall != null)
                yield return Start(vCall);
        }

        // Page is the one that the player wanted. If it could not be loaded, the old one is still on the screen.
        Page = m_iShownPage;
        m_bLoading = false;
    }
}

/// <summary>Shows the rank of a player: a medal for the first three, and the number for all others.</summary>
public sealed class RankBadge : Component
{
    /// <summary>Number of ranks that have a medal.</summary>
    public const int Medals = 3;

    [Needed]
    public Sprite m_vMedal = null!;

    [Needed]
    public Label m_vNumber = null!;

    /// <summary>Shows a rank.</summary>
    /// <param name="iRank">The rank, or 0 if the player has none.</param>
    /// <param name="strKEY">Text key with the rank as "{0}".</param>
    /// <param name="strNone">Shown instead of the number if the player has no rank.</param>
    public void Show(int iRank, string strKEY = "text_key_ui_format_val", string strNone = TextFormatter.NoValue)
    {
        var bMedal = iRank is > 0 and <= Medals;
        m_vMedal.Owner.SetActive(bMedal);
        m_vNumber.Owner.SetActive(!bMedal);
        if (bMedal)
            m_vMedal.SpriteName = $"rank_{iRank}";
        else
            m_vNumber.SetFormat(strKEY, iRank > 0 ? FieldText.Format(iRank) : strNone);
    }
}
