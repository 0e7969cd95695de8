namespace Orvane.Game;

/// <summary>
/// The sprites from which the pictures of items and costumes are copied, and the colours of the reinforcement frame.
/// </summary>
public class KQ_ItemIconCtrl : KQ_SimpleComp
{
    private const int StepsInABand = 5;

    /// <summary>In the order of <see cref="KQ_IconType"/>.</summary>
    public Sprite?[]? m_vIconDefaultSet;

    /// <summary>In the order of <see cref="KQ_IconType"/>.</summary>
    public Sprite?[]? m_vIconSmallSet;

    /// <summary>One for every five steps.</summary>
    public Colour[] m_vReinforceEffectColor = [];

    public Sprite? GetIcon(int iIndex) => m_vIconDefaultSet.At(iIndex);

    public Sprite? GetItemIconOBJ(KQ_ItemBase? vItem, KQ_InventoryIconType eSize) =>
        vItem?.a_vItemData is { } vRow
            ? (eSize == KQ_InventoryIconType.small ? m_vIconSmallSet : m_vIconDefaultSet).At((int)vRow.a_eIconType)
            : null;

    public SceneObject? GetItemIcon(KQ_ItemBase? vItem, KQ_InventoryIconType eSize, SceneObject? vParent) =>
        Copy(GetItemIconOBJ(vItem, eSize), vItem?.a_vItemData?.a_strIconSprite, vParent);

    public Sprite? GetCostumeIconOBJ(KQ_CostumeItem? vCostume) =>
        vCostume?.a_vCostumeItemData is { a_eIconType: <= KQ_IconType.Costume and var eType }
            ? GetIcon((int)eType)
            : null;

    public SceneObject? GetCostumeIcon(KQ_CostumeItem? vCostume, SceneObject? vParent) =>
        Copy(GetCostumeIconOBJ(vCostume), vCostume?.a_vCostumeItemData?.a_strIconSprite, vParent);

    public Colour GetReinforceColor(int iReinforce)
    {
        int iBand = (Math.Max(iReinforce, 1) - 1) / StepsInABand;
        return iBand < m_vReinforceEffectColor.Length ? m_vReinforceEffectColor[iBand] : Colour.White;
    }

    private static SceneObject? Copy(Sprite? vTemplate, string? strSprite, SceneObject? vParent)
    {
        var vCopy = KQ_ResMGR.a_inst.Instantiate(vTemplate.OrNull()?.Owner, vParent, false).OrNull();
        vCopy?.Get<Sprite>().OrNull()?.SpriteName = strSprite;
        return vCopy;
    }
}
