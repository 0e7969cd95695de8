namespace Orvane.Game;

/// <summary>
/// List that shows how an item changes. Each row has a value before and after the change, with an arrow between them.
/// If a value stays the same, it is shown once.
/// </summary>
public class ChangeSheet : KQ_SimpleComp
{
    /// <summary>Parent of the rows.</summary>
    [Needed]
    public SceneObject m_vRowParent = null!;

    /// <summary>Template from which rows are created.</summary>
    [Needed]
    public SceneObject m_vRowTemplate = null!;

    /// <summary>Colours for the ratings of options, from the worst to the best.</summary>
    public Colour[] m_vOptionColor = [];

    // All rows that have been created. Hidden ones are used again.
    private readonly List<ChangeRow> m_vAllRows = [];
    private int m_iShownRows;

    /// <summary>The rows that are shown.</summary>
    public IEnumerable<ChangeRow> Rows => m_vAllRows.Take(m_iShownRows);

    /// <summary>Returns the name and the rating of an option.</summary>
    public static string GetOptionName(KQ_StatType eStat, KQ_ItemOptionBase vOption) =>
        Localization.Format(
            "text_key_ui_format_itemrating",
            Localization.Get(KQ_FormulaData.GetStatTypename(eStat)),
            KQ_FormulaData.GetOptionRATEtoSTR(vOption.a_fOptionRating)
        );

    /// <param name="iIndex">Index of the rating, from the worst to the best.</param>
    public Colour GetItemOptionRateColor(int iIndex) =>
        iIndex < m_vOptionColor.Length ? m_vOptionColor[iIndex] : Colour.White;

    /// <summary>Hides all rows.</summary>
    public ChangeSheet Clear()
    {
        m_iShownRows = 0;
        foreach (var vRow in m_vAllRows)
            vRow.Owner.SetActive(false);

        return this;
    }

    public ChangeSheet AddGrade(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        Add("smith_advance", Localization.Get("text_key_smith_grade"))
            .ShowTexts(SmithyTexts.GetGradeName(vBefore.a_eGrade), SmithyTexts.GetGradeName(vAfter.a_eGrade));
        return this;
    }

    /// <summary>Adds a row with the level of the item before and after the change.</summary>
    public ChangeSheet AddLevel(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        var vRow = Add("smith_grow", Localization.Get("text_key_ui_enhanced_level"));

        // An upgraded item starts again at level 1. As text, the lower level is not shown in red, because it is no
        // loss.
        if (vBefore.a_eGrade != vAfter.a_eGrade)
            vRow.ShowTexts($"{vBefore.a_iUpgrade}", $"{vAfter.a_iUpgrade}");
        else
            vRow.ShowValues(vBefore.a_iUpgrade, vAfter.a_iUpgrade);

        return this;
    }

    /// <summary>Shows the highest level of the item, and how often it was transcended.</summary>
    public ChangeSheet AddTranscendence(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        Add("smith_grow", Localization.Get("text_key_smith_level_cap"))
            .ShowValues(vBefore.a_iMaxUpgrade, vAfter.a_iMaxUpgrade);
        Add("smith_transcend", Localization.Get("text_key_smith_transcendence"))
            .ShowTexts(FormatCount(vBefore), FormatCount(vAfter));
        return this;

        static string FormatCount(KQ_ItemBase vItem) => $"{vItem.a_iTranscendence}/{Smithing.MaxTranscendence}";
    }

    /// <summary>
    /// Shows all stats of the item. Those that the item only has at a higher grade are shown with a lock.
    /// </summary>
    public ChangeSheet AddStats(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        foreach (var eStat in vAfter.a_vItemData?.a_vUseSTATs ?? [])
        {
            Add(KQ_FormulaData.GetStatIcon(eStat), Localization.Get(KQ_FormulaData.GetStatTypename(eStat)))
                .ShowValues(vBefore.GetPureSTAT(eStat), vAfter.GetPureSTAT(eStat));
        }

        return this;
    }

    /// <summary>Shows the options (random bonuses on stats) that the item has after the change.</summary>
    public ChangeSheet AddOptions(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        foreach (var (eStat, vOption) in vAfter.a_dicItemOptions)
        {
            var vRow = Add(KQ_FormulaData.GetStatIcon(eStat), GetOptionName(eStat, vOption));
            vRow.m_vName.Colour = GetItemOptionRateColor(KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating));

            var iValueBefore = vBefore.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0;
            vRow.ShowValues(iValueBefore, vOption.GetSTAT(eStat));
        }

        return this;
    }

    /// <summary>Shows another row, and returns it.</summary>
    private ChangeRow Add(string? strIcon, string strName)
    {
        if (m_iShownRows == m_vAllRows.Count)
            m_vAllRows.Add(m_vRowTemplate.Clone(m_vRowParent).Get<ChangeRow>()!);

        var vRow = m_vAllRows[m_iShownRows];
        m_iShownRows++;
        vRow.Owner.SetActive(true);
        vRow.m_vMark.SetActive(false);
        vRow.m_vIcon.SpriteName = strIcon;
        vRow.m_vName.Text = strName;
        vRow.m_vName.Colour = Theme.Colours["text2"];
        return vRow;
    }
}

/// <summary>Row of a <see cref="ChangeSheet"/>.</summary>
public class ChangeRow : KQ_SimpleComp
{
    private const float LockedAlpha = 0.5f;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vBefore = null!;

    [Needed]
    public Label m_vAfter = null!;

    /// <summary>The difference between the two values.</summary>
    [Needed]
    public Label m_vChange = null!;

    [Needed]
    public SceneObject m_vArrow = null!;

    /// <summary>Shown instead of the value before, if the item did not have this stat yet.</summary>
    [Needed]
    public SceneObject m_vBeforeLock = null!;

    /// <summary>Shown instead of the value after, if the item does not have this stat.</summary>
    [Needed]
    public SceneObject m_vLock = null!;

    /// <summary>A frame that highlights the row.</summary>
    [Needed]
    public SceneObject m_vMark = null!;

    /// <summary>
    /// The text after the change, for rows with texts instead of numbers. It uses the place of the value after and the
    /// difference.
    /// </summary>
    [Needed]
    public Label m_vTexts = null!;

    /// <summary>
    /// Shows a number before and after the change, and the difference in green or red. Instead of 0, a lock shows that
    /// the item does not have this value yet.
    /// </summary>
    public void ShowValues(long lBefore, long lAfter)
    {
        var isChanged = lBefore != lAfter;
        m_vBefore.Text = isChanged && lBefore != 0 ? SmithyTexts.FormatAmount(lBefore) : "";
        m_vBeforeLock.SetActive(isChanged && lBefore == 0);
        m_vArrow.SetActive(isChanged);

        var isLocked = lAfter == 0;
        m_vAfter.Text = isLocked ? "" : SmithyTexts.FormatAmount(lAfter);
        m_vLock.SetActive(isLocked);
        m_vName.Colour = m_vName.Colour with { A = isLocked ? LockedAlpha : 1 };
        ShowDifference(lAfter - lBefore);

        // This label is only for texts, which ShowTexts shows.
        m_vTexts.Text = "";
    }

    private void ShowDifference(long lDifference)
    {
        var (strText, strColour) = lDifference switch
        {
            > 0 => ($"+{SmithyTexts.FormatAmount(lDifference)}", "success"),
            < 0 => (SmithyTexts.FormatAmount(lDifference), "danger"),
            0 => ("", "text1"),
        };
        m_vChange.Text = strText;
        m_vChange.Colour = Theme.Colours[strColour];
        m_vAfter.Colour = Theme.Colours[strColour];
    }

    /// <summary>Shows a text before and after the change.</summary>
    public void ShowTexts(string strBefore, string strAfter)
    {
        // Two equal numbers hide the difference and the locks.
        ShowValues(1, 1);

        var isChanged = strBefore != strAfter;
        m_vBefore.Text = isChanged ? strBefore : "";
        m_vAfter.Text = "";
        m_vTexts.Text = strAfter;
        m_vArrow.SetActive(isChanged);
    }
}
