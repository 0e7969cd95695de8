namespace Orvane.Game;

/// <summary>
/// Lines of "before, arrow, after" for an item and what becomes of it. A line that stays the same shows one value.
/// </summary>
public class ChangeSheet : KQ_SimpleComp
{
    [Needed]
    public SceneObject m_vRows = null!;

    /// <summary>The template of a line.</summary>
    [Needed]
    public SceneObject m_vRow = null!;

    /// <summary>By option grade, the lowest first.</summary>
    public Colour[] m_vOptionColor = [];

    private readonly List<ChangeRow> m_vMade = [];
    private int m_iCount;

    public IEnumerable<ChangeRow> Rows => m_vMade.Take(m_iCount);

    public static string NameOf(KQ_StatType eStat, KQ_ItemOptionBase vOption) =>
        Localization.Format(
            "text_key_ui_format_itemrating",
            Localization.Get(KQ_FormulaData.GetStatTypename(eStat)),
            KQ_FormulaData.GetOptionRATEtoSTR(vOption.a_fOptionRating)
        );

    public Colour GetItemOptionRateColor(int iIndex) =>
        iIndex < m_vOptionColor.Length ? m_vOptionColor[iIndex] : Colour.White;

    public ChangeSheet Clear()
    {
        m_iCount = 0;
        m_vMade.ForEach(vRow => vRow.Owner.SetActive(false));
        return this;
    }

    public ChangeSheet AddGrade(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        Add("smith_advance", Localization.Get("text_key_smith_grade"))
            .ShowTexts(SmithyTexts.Grade(vBefore.a_eGrade), SmithyTexts.Grade(vAfter.a_eGrade));
        return this;
    }

    public ChangeSheet AddLevel(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        var vRow = Add("smith_grow", Localization.Get("text_key_ui_enhanced_level"));

        // Starting a new grade from level 1 is no loss.
        if (vBefore.a_eGrade != vAfter.a_eGrade)
            vRow.ShowTexts($"{vBefore.a_iUpgrade}", $"{vAfter.a_iUpgrade}");
        else
            vRow.ShowValues(vBefore.a_iUpgrade, vAfter.a_iUpgrade);
        return this;
    }

    public ChangeSheet AddTranscendence(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        Add("smith_grow", Localization.Get("text_key_smith_level_cap"))
            .ShowValues(vBefore.a_iMaxUpgrade, vAfter.a_iMaxUpgrade);
        Add("smith_transcend", Localization.Get("text_key_smith_transcendence"))
            .ShowTexts(Steps(vBefore), Steps(vAfter));
        return this;

        static string Steps(KQ_ItemBase vItem) => $"{vItem.a_iTranscendence}/{Smithing.MostTranscendence}";
    }

    /// <summary>A stat that the grade has yet to open is shown locked.</summary>
    public ChangeSheet AddStats(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        foreach (var eStat in vAfter.a_vItemData?.a_vUseSTATs ?? [])
        {
            Add(KQ_FormulaData.GetStatIcon(eStat), Localization.Get(KQ_FormulaData.GetStatTypename(eStat)))
                .ShowValues(vBefore.GetPureSTAT(eStat), vAfter.GetPureSTAT(eStat));
        }

        return this;
    }

    public ChangeSheet AddOptions(KQ_ItemBase vBefore, KQ_ItemBase vAfter)
    {
        foreach (var (eStat, vOption) in vAfter.a_dicItemOptions)
        {
            var vRow = Add(KQ_FormulaData.GetStatIcon(eStat), NameOf(eStat, vOption));
            vRow.m_vName.Colour = GetItemOptionRateColor(KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating));
            vRow.ShowValues(
                vBefore.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0,
                vOption.GetSTAT(eStat)
            );
        }

        return this;
    }

    private ChangeRow Add(string? strIcon, string strName)
    {
        if (m_iCount == m_vMade.Count)
            m_vMade.Add(m_vRow.Clone(m_vRows).Get<ChangeRow>()!);

        var vRow = m_vMade[m_iCount++];
        vRow.Owner.SetActive(true);
        vRow.m_vMark.SetActive(false);
        (vRow.m_vIcon.SpriteName, vRow.m_vName.Text, vRow.m_vName.Colour) = (strIcon, strName, Theme.Colours["text2"]);
        return vRow;
    }
}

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

    [Needed]
    public Label m_vChange = null!;

    [Needed]
    public SceneObject m_vArrow = null!;

    [Needed]
    public SceneObject m_vBeforeLock = null!;

    [Needed]
    public SceneObject m_vLock = null!;

    /// <summary>The frame that sets one line apart.</summary>
    [Needed]
    public SceneObject m_vMark = null!;

    /// <summary>Stands for the value after and the difference together, where a line holds words.</summary>
    [Needed]
    public Label m_vTexts = null!;

    public void ShowValues(long lBefore, long lAfter)
    {
        bool bChanges = lBefore != lAfter;
        var vColour = Theme.Colours[
            !bChanges ? "text1"
            : lAfter > lBefore ? "success"
            : "danger"
        ];
        m_vTexts.Text = "";
        m_vBefore.Text = bChanges && lBefore != 0 ? SmithyTexts.Amount(lBefore) : "";
        (m_vAfter.Text, m_vAfter.Colour) = (lAfter != 0 ? SmithyTexts.Amount(lAfter) : "", vColour);
        (m_vChange.Text, m_vChange.Colour) = (
            bChanges ? (lAfter > lBefore ? "+" : "") + SmithyTexts.Amount(lAfter - lBefore) : "",
            vColour
        );
        m_vArrow.SetActive(bChanges);
        m_vBeforeLock.SetActive(bChanges && lBefore == 0);
        m_vLock.SetActive(lAfter == 0);
        m_vName.Colour = m_vName.Colour with { A = lAfter == 0 ? LockedAlpha : 1 };
    }

    public void ShowTexts(string strBefore, string strAfter)
    {
        ShowValues(1, 1);
        bool bChanges = strBefore != strAfter;
        (m_vBefore.Text, m_vAfter.Text, m_vTexts.Text) = (bChanges ? strBefore : "", "", strAfter);
        m_vArrow.SetActive(bChanges);
    }
}
