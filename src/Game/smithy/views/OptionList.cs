namespace Orvane.Game;

/// <summary>An item's options with their grades and values, in a narrow column.</summary>
public class OptionList : KQ_SimpleComp
{
    [Needed]
    public Label[] m_vNames = [];

    [Needed]
    public Label[] m_vValues = [];

    [Needed]
    public SceneObject m_vNone = null!;

    /// <summary>By option grade, the lowest first.</summary>
    [Needed]
    public Colour[] m_vOptionColor = [];

    public void Show(KQ_ItemBase? vItem)
    {
        m_vNone.SetActive(!(vItem?.a_dicItemOptions.Count > 0));
        foreach (var (i, vName) in m_vNames.Index())
        {
            vName.Text = m_vValues[i].Text = "";
            if (!(i < vItem?.a_dicItemOptions.Count))
                continue;

            var (eStat, vOption) = vItem.a_dicItemOptions.GetAt(i);
            (vName.Text, m_vValues[i].Text) = (
                ChangeSheet.NameOf(eStat, vOption),
                SmithyTexts.Amount(vOption.GetSTAT(eStat))
            );
            vName.Colour = m_vValues[i].Colour = m_vOptionColor[
                KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating)
            ];
        }
    }
}
