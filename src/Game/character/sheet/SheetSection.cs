namespace Orvane.Game;

/// <summary>
/// A section of a sheet: a title and a row for each stat. The section is as high as its rows need, and hidden while it
/// has none.
/// </summary>
public class SheetSection : KQ_SimpleComp
{
    public Label? m_vTitle;

    [Needed]
    public Grid m_vRows = null!;

    /// <summary>Template from which rows are created.</summary>
    [Needed]
    public SceneObject m_vRow = null!;

    /// <summary>A line of text below the rows. Hidden until <see cref="ShowNote"/>.</summary>
    public Label? m_vNote;

    /// <summary>Height of the section without rows.</summary>
    public float m_fBareHeight;

    // All rows that have been created. Hidden ones are used again.
    private readonly List<SheetRow> m_vAllRows = [];
    private int m_iShownRows;

    /// <summary>Hides all rows and the section.</summary>
    public void Clear()
    {
        m_iShownRows = 0;
        foreach (var vRow in m_vAllRows)
            vRow.Owner.SetActive(false);

        m_vNote.OrNull()?.Owner.SetActive(false);
        Owner.SetActive(false);
    }

    /// <summary>Shows another row, and returns it.</summary>
    /// <param name="strIcon">Drawing beside the name of the stat.</param>
    public SheetRow Add(string? strIcon)
    {
        if (m_iShownRows == m_vAllRows.Count)
            m_vAllRows.Add(m_vRow.Clone(m_vRows.Owner).Get<SheetRow>()!);

        var vRow = m_vAllRows[m_iShownRows];
        m_iShownRows++;
        vRow.Reset(strIcon);
        Owner.SetActive(true);
        UpdateHeight();
        return vRow;
    }

    /// <summary>Adds a row for an option of an item. It also shows the rating of the option, in a colour.</summary>
    /// <param name="fRating">How good the value is compared with the best possible one.</param>
    /// <param name="vColours">Colours of the ratings, from the worst to the best.</param>
    public SheetRow AddOption(KQ_StatType eStat, long lValue, float fRating, IReadOnlyList<Colour> vColours)
    {
        var vRow = Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, lValue);
        ResetFormatKEY(
            vRow.m_vName,
            "text_key_ui_format_itemrating",
            new LocalizedText(KQ_FormulaData.GetStatTypename(eStat)),
            KQ_FormulaData.GetOptionRATEtoSTR(fRating)
        );
        vRow.Tint(vColours[KQ_FormulaData.GetOptionRATEtoINDEX(fRating)]);
        return vRow;
    }

    /// <summary>Shows a line of text below the rows.</summary>
    public void ShowNote(string strKEY, params object?[] vPARAMs)
    {
        m_vNote.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(m_vNote, strKEY, vPARAMs);
        UpdateHeight();
    }

    private void UpdateHeight()
    {
        var fHeight = m_fBareHeight + m_iShownRows * m_vRows.Cell.Y;
        if (m_vNote.OrNull() is { Owner.Active: true } vNote)
            fHeight += vNote.Height;

        Owner.Get<Widget>()!.Height = fHeight;
    }
}

/// <summary>
/// A row for one stat: picture, name and value. Some rows also have an arrow that compares two heroes or items, or a
/// bar.
/// </summary>
public class SheetRow : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vValue = null!;

    [Needed]
    public Sprite m_vArrow = null!;
    public ProgressBar? m_vGauge;

    /// <summary>Text beside the bar, such as a percentage.</summary>
    public Label? m_vShare;

    /// <summary>Shows the row with a new picture, but without a value, an arrow and a special colour.</summary>
    public void Reset(string? strIcon)
    {
        Owner.SetActive(true);
        m_vIcon.SpriteName = strIcon;
        m_vName.Colour = Theme.Colours["text2"];
        m_vValue.Colour = Theme.Colours["text1"];
        m_vValue.Text = "";
        SetTooltip("");
        ShowArrow(0);
    }

    /// <summary>Shows the name of a stat, and its value unless it is null. Returns this row.</summary>
    public SheetRow Show(KQ_StatType eStat, long? lValue)
    {
        ResetFormatKEY(m_vName, KQ_FormulaData.GetStatTypename(eStat));
        if (lValue != null)
            ResetWealth(m_vValue, lValue.Value);

        return this;
    }

    /// <summary>Shows that the item gets this stat only at a higher grade.</summary>
    public void ShowAsLocked()
    {
        m_vName.Colour = Theme.Colours["text1"] with { A = 0.2f };
        SetTooltip("text_key_item_stat_locked");
    }

    /// <summary>Changes the colour of the text.</summary>
    public void Tint(Colour vColour)
    {
        var vReadable = ColourTags.MakeReadable(vColour with { A = 1 });
        m_vName.Colour = vReadable;
        m_vValue.Colour = vReadable;
    }

    /// <summary>Shows an arrow at the value. See <see cref="PointArrow"/>.</summary>
    public void ShowArrow(long lDifference) => PointArrow(m_vArrow, lDifference);

    /// <summary>Lets an arrow point up if the difference is above 0, or down if it is below. Hides it at 0.</summary>
    public static void PointArrow(Sprite vArrow, long lDifference)
    {
        vArrow.Owner.SetActive(lDifference != 0);
        vArrow.SpriteName = lDifference > 0 ? "icon_up" : "icon_down";
        vArrow.Colour = Theme.Colours[lDifference > 0 ? "success" : "danger"];
    }

    private void SetTooltip(string strKEY) => Owner.Get<Tooltip>().OrNull()?.Text = strKEY;
}
