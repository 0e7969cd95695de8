namespace Orvane.Game;

/// <summary>
/// Holds the template sprites from which the pictures of items and costumes are copied, and the colours of the frames
/// of reinforced items.
/// </summary>
public class KQ_ItemIconCtrl : KQ_SimpleComp
{
    private const int StepsPerColour = 5;

    /// <summary>Templates for pictures of normal size. The index is a <see cref="KQ_IconType"/>.</summary>
    public Sprite?[]? m_vIconDefaultSet;

    /// <summary>Templates for small pictures. The index is a <see cref="KQ_IconType"/>.</summary>
    public Sprite?[]? m_vIconSmallSet;

    /// <summary>Colours of the frame: [0] for +1 to +5, [1] for +6 to +10, and so on.</summary>
    public Colour[] m_vReinforceEffectColor = [];

    public Sprite? GetIcon(int iIndex) => m_vIconDefaultSet.At(iIndex);

    /// <summary>Returns the template for the picture of an item, or null.</summary>
    public Sprite? GetItemIconOBJ(KQ_ItemBase? vItem, KQ_InventoryIconType eSize)
    {
        if (vItem?.a_vItemData is not { } vItemData)
            return null;

        var vTemplates = eSize == KQ_InventoryIconType.small ? m_vIconSmallSet : m_vIconDefaultSet;
        return vTemplates.At((int)vItemData.a_eIconType);
    }

    /// <summary>Adds the picture of an item to a parent object.</summary>
    public SceneObject? GetItemIcon(KQ_ItemBase? vItem, KQ_InventoryIconType eSize, SceneObject? vParent) =>
        AddPicture(GetItemIconOBJ(vItem, eSize), vItem?.a_vItemData?.a_strIconSprite, vParent);

    /// <summary>Returns the template for the picture of a costume, or null.</summary>
    public Sprite? GetCostumeIconOBJ(KQ_CostumeItem? vCostume)
    {
        var eType = vCostume?.a_vCostumeItemData?.a_eIconType ?? KQ_IconType.none;
        return eType <= KQ_IconType.Costume ? GetIcon((int)eType) : null;
    }

    /// <summary>Adds the picture of a costume to a parent object.</summary>
    public SceneObject? GetCostumeIcon(KQ_CostumeItem? vCostume, SceneObject? vParent) =>
        AddPicture(GetCostumeIconOBJ(vCostume), vCostume?.a_vCostumeItemData?.a_strIconSprite, vParent);

    /// <summary>Returns the colour of the frame for a reinforcement step.</summary>
    public Colour GetReinforceColor(int iReinforce)
    {
        int iColour = (Math.Max(iReinforce, 1) - 1) / StepsPerColour;
        return iColour < m_vReinforceEffectColor.Length ? m_vReinforceEffectColor[iColour] : Colour.White;
    }

    private static SceneObject? AddPicture(Sprite? vTemplate, string? strSprite, SceneObject? vParent)
    {
        var vPicture = KQ_ResMGR.a_inst.Instantiate(vTemplate.OrNull()?.Owner, vParent, bWorldPOS: false).OrNull();
        vPicture?.Get<Sprite>().OrNull()?.SpriteName = strSprite;
        return vPicture;
    }
}
