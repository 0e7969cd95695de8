namespace Orvane.Game;

/// <summary>
/// Turns the pages of a ranking that is loaded page by page. One load runs at a time, and only the latest wish is
/// shown.
/// </summary>
public sealed class RankPager : Component
{
    [Needed]
    public Label m_vNumber = null!;

    private Func<int, IEnumerator?>? m_load;
    private int m_iShown,
        m_iRows;
    private bool m_bLoading,
        m_bOutdated;

    /// <summary>Counted from 0: the page that is on its way, else the one that is shown.</summary>
    public int Page { get; private set; }

    /// <summary>The answer that was taken last has only renewed what was shown, so the list keeps its place.</summary>
    public bool HasRenewed { get; private set; }

    /// <summary>Begins a ranking, at its first page unless told.</summary>
    /// <param name="load">Gives the call for a page. Its answer must have reached <see cref="AcceptPage"/> when it
    /// ends.</param>
    public void Open(Func<int, IEnumerator?> load, int iPage = 0)
    {
        (m_load, m_iShown, m_iRows) = (load, iPage, 0);
        m_vNumber.Text = FieldText.Format(iPage + 1);
        Load(iPage);
    }

    public void Reload() => Load(Page);

    public void Previous()
    {
        if (Page > 0)
            Load(Page - 1);
        else
            GuildUiHelper.ShowMessage("text_key_ui_rank_first_page");
    }

    public void Next()
    {
        // Whether there is another page is not known before this one has come.
        if (m_bLoading)
            return;

        if (m_iRows >= KQ_Constant.m_iRankPageLength)
            Load(Page + 1);
        else
            GuildUiHelper.ShowMessage("text_key_ui_rank_last_page");
    }

    /// <summary>
    /// Whether to show an answer: not one that the player has turned away from, nor an empty page beyond the last.
    /// </summary>
    public bool AcceptPage(int iRows)
    {
        if (m_bOutdated)
            return false;

        if (iRows == 0 && Page > m_iShown)
        {
            GuildUiHelper.ShowMessage("text_key_ui_rank_last_page");
            return false;
        }

        (HasRenewed, m_iShown, m_iRows) = (m_iRows > 0 && Page == m_iShown, Page, iRows);
        m_vNumber.Text = FieldText.Format(Page + 1);
        return true;
    }

    private void Load(int iPage)
    {
        (Page, m_bOutdated) = (iPage, true);
        if (!m_bLoading)
            Start(LoadLatest());
    }

    private IEnumerator LoadLatest()
    {
        m_bLoading = true;
        while (m_bOutdated)
        {
            m_bOutdated = false;
            if (m_load?.Invoke(Page) is { } vCall)
                yield return Start(vCall);
        }

        (Page, m_bLoading) = (m_iShown, false);
    }
}

/// <summary>A place in a ranking: a medal for the first three, else its number.</summary>
public sealed class RankBadge : Component
{
    public const int Medals = 3;

    [Needed]
    public Sprite m_vMedal = null!;

    [Needed]
    public Label m_vNumber = null!;

    public void Show(int iRank, string strKEY = "text_key_ui_format_val", string strNone = TextFormatter.None)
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
