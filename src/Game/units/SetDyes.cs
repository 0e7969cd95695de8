namespace Orvane.Game;

/// <summary>Colours of the ancient sets on heroes. They are the same as on the pictures of the items.</summary>
internal static class SetDyes
{
    /// <summary>
    /// Dyes of the sets. The first index is the lineage, a value of <see cref="KQ_InfluenceType"/> minus 1. The second
    /// one is the element, a value of <see cref="KQ_ElementType"/>.
    /// </summary>
    private static readonly Dye[][] All =
    [
        CreateDyes("#B87840", "#C83A20", "#6CB8E8", "#3450C8", "#5C9C34", "#7C3CA0"),
        CreateDyes("#4C4C58", "#8C2818", "#3C7CA8", "#283C84", "#2C6C4C", "#4C2C74"),
        CreateDyes("#D8DCEC", "#F09048", "#C8E8F8", "#70A8F8", "#A8D458", "#B890E8"),
        CreateDyes("#E0A838", "#E82C10", "#38C8E8", "#3830F0", "#18A85C", "#8818C8"),
    ];

    /// <summary>Returns the dye of an item, or null if it doesn't belong to an ancient set.</summary>
    public static Dye? FindDye(KQ_ItemData vRow)
    {
        var vSet = KQ_ItemGroupData.GetItemGroupData(vRow.a_iSetGroup);
        if (vSet == null || vSet.a_eCategoryID <= KQ_InfluenceType.None)
            return null;

        var vDyesOfLineage = All.ElementAtOrDefault((int)vSet.a_eCategoryID - 1);
        return vDyesOfLineage?.ElementAtOrDefault((int)vSet.a_eElement);
    }

    /// <param name="strPlate">Colour of the metal parts.</param>
    /// <param name="strCloths">Colours of the cloth parts, one for each element.</param>
    private static Dye[] CreateDyes(string strPlate, params string[] strCloths) =>
        Array.ConvertAll(strCloths, strCloth => new Dye(Colour.Parse(strCloth), Colour.Parse(strPlate)));
}
