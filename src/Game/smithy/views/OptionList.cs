namespace Orvane.Game;

/// <summary>Lists the options of an item with their ratings and values.</summary>
public class OptionList : KQ_SimpleComp
{
    /// <summary>Names of the options, one for each row.</summary>
    [Needed]
    public Label[] m_vNames = [];

    /// <summary>Values of the options, one for each row.</summary>
    [Needed]
    public Label[] m_vValues = [];

    /// <summary>Shown if the item has no options.</summary>
    [Needed]
    public SceneObject m_vNone = null!;

    /// <summary>Colours for the ratings of options, from the worst to the best.</summary>
    [Needed]
    public Colour[] m_vOptionColor = [];

    /// <summary>Lists the options of an item. Rows that are not needed stay empty.</summary>
    public void Show(KQ_ItemBase? vItem)
    {
        var iCount = vItem?.a_dicItemOptions.Count ?? 0;
        m_vNone.SetActive(iCount == 0);
        for (var i = 0; i < m_vNames.Length; i++)
        {
            m_vNames[i].Text = "";
            m_vValues[i].Text = "";
            if (i < iCount)
                ShowOption(i, vItem!);
        }
    }

    private void ShowOption(int iRow, KQ_ItemBase vItem)
    {
        var (eStat, vOption) = vItem.a_dicItemOptions.GetAt(iRow);
        var vColour = m_vOptionColor[KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating)];
        m_vNames[iRow].Text = ChangeSheet.GetOptionName(eStat, vOption);
        m_vNames[iRow].Colour = vColour;
        m_vValues[iRow].Text = SmithyTexts.FormatAmount(vOption.GetSTAT(eStat));
        m_vValues[iRow].Colour = vColour;
    }
}
