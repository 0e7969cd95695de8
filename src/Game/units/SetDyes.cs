namespace Orvane.Game;

/// <summary>The colours by which the ancient sets are told apart on a figure, as their pictures are.</summary>
internal static class SetDyes
{
    /// <summary>
    /// By <see cref="KQ_InfluenceType"/> from the first on: the plates, and the cloth by <see cref="KQ_ElementType"/>.
    /// </summary>
    private static readonly Dye[][] All =
    [
        Of("#B87840", "#C83A20", "#6CB8E8", "#3450C8", "#5C9C34", "#7C3CA0"),
        Of("#4C4C58", "#8C2818", "#3C7CA8", "#283C84", "#2C6C4C", "#4C2C74"),
        Of("#D8DCEC", "#F09048", "#C8E8F8", "#70A8F8", "#A8D458", "#B890E8"),
        Of("#E0A838", "#E82C10", "#38C8E8", "#3830F0", "#18A85C", "#8818C8"),
    ];

    /// <summary>None for gear that belongs to no ancient set.</summary>
    public static Dye? Of(KQ_ItemData vRow) =>
        KQ_ItemGroupData.GetItemGroupData(vRow.a_iSetGroup) is { a_eCategoryID: > KQ_InfluenceType.None } vGroup
            ? All.ElementAtOrDefault((int)vGroup.a_eCategoryID - 1)?.ElementAtOrDefault((int)vGroup.a_eElement)
            : null;

    private static Dye[] Of(string strPlate, params string[] strCloths) =>
        Array.ConvertAll(strCloths, strCloth => new Dye(Colour.Parse(strCloth), Colour.Parse(strPlate)));
}
