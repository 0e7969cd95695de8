namespace Orvane.Game;

/// <summary>A heading over as many rows as it is given. It is as high as they are, and hidden without any.</summary>
public class SheetSection : KQ_SimpleComp
{
    public Label? m_vTitle;

    [Needed]
    public Grid m_vRows = null!;

    /// <summary>The template of a row.</summary>
    [Needed]
    public SceneObject m_vRow = null!;

    /// <summary>A line below the rows, for which the section makes room while it is shown.</summary>
    public Label? m_vNote;

    /// <summary>The height without any row.</summary>
    public float m_fBareHeight;

    private readonly List<SheetRow> m_vMade = [];
    private int m_iCount;

    public void Clear()
    {
        m_iCount = 0;
        m_vMade.ForEach(vRow => vRow.Owner.SetActive(false));
        m_vNote.OrNull()?.Owner.SetActive(false);
        Owner.SetActive(false);
    }

    /// <summary>The next row, as new but for its picture.</summary>
    public SheetRow Add(string? strIcon)
    {
        if (m_iCount == m_vMade.Count)
            m_vMade.Add(m_vRow.Clone(m_vRows.Owner).Get<SheetRow>()!);

        var vRow = m_vMade[m_iCount++];
        vRow.Reset(strIcon);
        Owner.SetActive(true);
        Fit();
        return vRow;
    }

    /// <summary>A row for an item's option, named with its rating and in that rating's colour.</summary>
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

    public void ShowNote(string strKEY, params object?[] vPARAMs)
    {
        m_vNote.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(m_vNote, strKEY, vPARAMs);
        Fit();
    }

    private void Fit() =>
        Owner.Get<Widget>()!.Height =
            m_fBareHeight
            + m_iCount * m_vRows.Cell.Y
            + (m_vNote.OrNull() is { Owner.Active: true } vNote ? vNote.Height : 0);
}

/// <summary>
/// One stat of a sheet: picture, name and value, and where there is use for them an arrow and a gauge.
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
    public Label? m_vShare;

    public void Reset(string? strIcon)
    {
        Owner.SetActive(true);
        m_vIcon.SpriteName = strIcon;
        (m_vName.Colour, m_vValue.Colour, m_vValue.Text) = (Theme.Colours["text2"], Theme.Colours["text1"], "");
        ShowArrow(0);
    }

    public SheetRow Show(KQ_StatType eStat, long? lValue)
    {
        ResetFormatKEY(m_vName, KQ_FormulaData.GetStatTypename(eStat));
        if (lValue is { } lShown)
            ResetWealth(m_vValue, lShown);

        return this;
    }

    public void Tint(Colour vColour) =>
        m_vName.Colour = m_vValue.Colour = ColourTags.MakeReadable(vColour with { A = 1 });

    public void ShowArrow(long lLead) => Point(m_vArrow, lLead);

    /// <summary>Up for a lead, down for a lag, none for neither.</summary>
    public static void Point(Sprite vArrow, long lLead)
    {
        vArrow.Owner.SetActive(lLead != 0);
        vArrow.SpriteName = lLead > 0 ? "icon_up" : "icon_down";
        vArrow.Colour = Theme.Colours[lLead > 0 ? "success" : "danger"];
    }
}
