namespace Orvane.Game;

/// <summary>
/// Shows the picture of a resource, reward, buff or grade. (Items have their own slots.) The methods that show a
/// picture return its data, which includes the text key of its name, or null if there is no such picture.
/// </summary>
public class KQ_IconCtrl : KQ_SimpleComp
{
    /// <summary>
    /// The pile size for the simple picture of gold or odin. 1 to 6 are pictures of piles, from small to large.
    /// </summary>
    public const int m_iPlainPicture = -1;

    [AssetName(typeof(Drawing))]
    private const string SummonsCard = "card_silver";

    [TextKey]
    private const string RandomHalconKey = "text_key_shop_item_105007";

    /// <summary>All sprites of the icon. Only one of them is shown.</summary>
    public Sprite?[]? m_vIconOBJs;

    /// <summary>The data of all pictures, by <see cref="IMAGE_TYPE"/>.</summary>
    public KQ_ImageData?[]? m_vImageDATA;

    public Sprite?[]? a_vIconOBJs => m_vIconOBJs;

    /// <summary>
    /// Creates an icon under the parent. Earlier icons stay there. Returns null if the template is not an icon.
    /// </summary>
    public static KQ_IconCtrl? CreateImageCTRL(SceneObject? vTemplate, SceneObject? vParent)
    {
        if (!vParent.Exists())
            return null;

        var vCreated = KQ_ResMGR.a_inst.Instantiate(vTemplate, vParent, bWorldPOS: false);
        var vIcon = vCreated.OrNull()?.Get<KQ_IconCtrl>();
        if (!vIcon.Exists())
            vCreated.OrNull()?.Destroy();

        return vIcon;
    }

    public static IMAGE_TYPE GetGoldType(int iPileSize) =>
        PileOf(iPileSize, IMAGE_TYPE.gold_icon, IMAGE_TYPE.gold_1, IMAGE_TYPE.gold_4);

    public static IMAGE_TYPE GetOdinType(int iPileSize) =>
        PileOf(iPileSize, IMAGE_TYPE.odin_icon, IMAGE_TYPE.odin_1, IMAGE_TYPE.odin_4);

    public static IMAGE_TYPE GetAdvpoint(int iPileSize) =>
        IMAGE_TYPE.Progress_1 + (iPileSize is >= 1 and <= 4 ? iPileSize - 1 : 0);

    public KQ_ImageData? GetImageData(IMAGE_TYPE eType) => m_vImageDATA?.ElementAtOrDefault((int)eType);

    public void DisableImgs()
    {
        foreach (var vSprite in m_vIconOBJs ?? [])
            vSprite.OrNull()?.Owner.SetActive(false);
    }

    /// <summary>Shows a picture. If there is no such picture, the icon is empty.</summary>
    public KQ_ImageData? SetImage(IMAGE_TYPE eType)
    {
        DisableImgs();
        if (GetImageData(eType) is not { } vData || !vData.m_SPRITE.Exists())
            return null;

        vData.m_SPRITE.Owner.SetActive(true);
        vData.m_SPRITE.SpriteName = vData.m_ICON;
        return vData;
    }

    /// <summary>
    /// Shows the picture of a resource, or of what the shop sells. Returns the data of the picture, or null if there is
    /// no such picture.
    /// </summary>
    /// <param name="iShopID">For <see cref="KQ_ResourceType.item"/>: the id of the product in the shop.</param>
    /// <param name="iPileSize">For gold, odin and adventure points: the size of the pile.</param>
    public KQ_ImageData? ShowResource(KQ_ResourceType eType, int iShopID, int iPileSize = m_iPlainPicture)
    {
        string? strUnused = null;
        return SetResourceImage(eType, iShopID, iPileSize, ref strUnused);
    }

    /// <summary>
    /// Shows the picture of a resource, or of what the shop sells. Returns the data of the picture, which includes the
    /// text key of its name, or null if there is no such picture.
    /// </summary>
    /// <param name="iShopID">For <see cref="KQ_ResourceType.item"/>: the id of the product in the shop.</param>
    /// <param name="iPileSize">For gold, odin and adventure points: the size of the pile.</param>
    /// <param name="strSubExplain">Set to the text key of the explanation, if there is one.</param>
    public KQ_ImageData? SetResourceImage(KQ_ResourceType eType, int iShopID, int iPileSize, ref string? strSubExplain)
    {
        if (KQ_ResourceData.GetData(eType) is { } vRow)
            strSubExplain = vRow.a_strSubExplain;

        return eType switch
        {
            KQ_ResourceType.item => SetShopProductImage(iShopID),
            KQ_ResourceType.gold => SetImage(GetGoldType(iPileSize)),
            KQ_ResourceType.odin => SetImage(GetOdinType(iPileSize)),
            KQ_ResourceType.adv_point => SetImage(GetAdvpoint(iPileSize)),
            _ => IconKinds.OfResource.TryGetValue(eType, out var eKind) ? SetImage(eKind) : null,
        };
    }

    /// <summary>Shows the picture of a mission reward.</summary>
    /// <param name="iShopID">For a halcon, its element. For an item, the id of the product in the shop.</param>
    public void ShowMissionReward(KQ_MissionRewardType eType, int iShopID)
    {
        string? strUnusedExplanation = null;
        MissionRewardResource(eType, iShopID, m_iPlainPicture, ref strUnusedExplanation);
    }

    /// <summary>Shows the picture of a mission reward.</summary>
    /// <param name="iShopID">For a halcon, its element. For an item, the id of the product in the shop.</param>
    /// <param name="strSubExplain">Set to the text key of the explanation, if there is one.</param>
    public KQ_ImageData? MissionRewardResource(
        KQ_MissionRewardType eType,
        int iShopID,
        int iPileSize,
        ref string? strSubExplain
    )
    {
        if (!IconKinds.ResourceOfReward.TryGetValue(eType, out var eResource))
            return null;

        if (eType == KQ_MissionRewardType.halcon)
            eResource += iShopID;

        var vData = SetResourceImage(eResource, iShopID, iPileSize, ref strSubExplain);
        if (eType == KQ_MissionRewardType.halcon_random)
            strSubExplain = RandomHalconKey;

        return vData;
    }

    /// <summary>Shows the picture of one of the two ancient buffs. Other buffs have no picture here.</summary>
    /// <param name="bApply">True to show the symbol of the ancient force in the colour of its element.</param>
    public KQ_ImageData? SetBuffImage(
        KQ_BuffType eType,
        KQ_InfluenceType eInfluence,
        KQ_ElementType eElement,
        bool bApply
    )
    {
        if (eType == KQ_BuffType.AncientSoul)
            return SetImage(IMAGE_TYPE.ancient_soul_buff);

        if (eType != KQ_BuffType.AncientForce)
            return null;

        if (GetImageData(IMAGE_TYPE.ancient_buff) is not { } vData)
            return null;

        vData.m_ICON = KQ_ResMGR.GetSimpleAncientMarkICOM((int)eInfluence - 1);
        if (bApply)
            vData.m_SPRITE.OrNull()?.Colour = KQ_ResMGR.GetElementColor(eElement);

        return SetImage(IMAGE_TYPE.ancient_buff);
    }

    public KQ_ImageData? SetStageImage(KQ_StageType eType) => SetImageIfAny(StageMode.Get(eType).Icon);

    public KQ_ImageData? SetMiniGameImage(KQ_MiniGameIconType eType) => SetImageIfAny(IconKinds.OfMiniGame(eType));

    public KQ_ImageData? SetMercenaryImage(KQ_MercenaryGradeType eGrade) =>
        SetImageIfAny(IconKinds.OfMercenary(eGrade));

    public KQ_ImageData? SetMeleeBuffImage(IMAGE_TYPE eType) => SetImage(eType);

    public KQ_ImageData? SetExpImage() => SetImage(IMAGE_TYPE.exp_image);

    public KQ_ImageData? SetArenaPointImage() => SetImage(IMAGE_TYPE.arena_point);

    public KQ_ImageData? SetMeleeRewardPointImage() => SetImage(IMAGE_TYPE.melee_reward_point);

    /// <summary>Shows the picture in the colour of a random element.</summary>
    public KQ_ImageData? ResetMiniAncientIconGroup(KQ_ImageData? vData)
    {
        if (vData == null || !vData.m_SPRITE.Exists())
            return vData;

        var eElement = (KQ_ElementType)KQ_Util.Random((int)KQ_ElementType.Count);
        vData.m_SPRITE.Colour = KQ_ResMGR.GetElementColor(eElement);
        return vData;
    }

    /// <summary>Returns the picture for a size of pile.</summary>
    /// <param name="ePlain">The picture without a pile.</param>
    /// <param name="eSmallest">The smallest pile. The larger ones follow it in the enum.</param>
    /// <param name="eUsual">The picture for all other sizes.</param>
    private static IMAGE_TYPE PileOf(int iPileSize, IMAGE_TYPE ePlain, IMAGE_TYPE eSmallest, IMAGE_TYPE eUsual) =>
        iPileSize switch
        {
            m_iPlainPicture => ePlain,
            >= 1 and <= 6 => eSmallest + (iPileSize - 1),
            _ => eUsual,
        };

    private KQ_ImageData? SetImageIfAny(IMAGE_TYPE? eType) => eType is { } eKind ? SetImage(eKind) : null;

    /// <summary>
    /// Shows a product of the shop: a random item, or a random halcon (a stone that upgrades items).
    /// </summary>
    private KQ_ImageData? SetShopProductImage(int iShopID)
    {
        // Products have no entry of their own in the icon's table. They share this one, which is overwritten with the
        // name and the picture of the product.
        const IMAGE_TYPE eEntry = IMAGE_TYPE.halcon_random_OR_item_summons;
        if (GetImageData(eEntry) is { } vEntry)
            CopyNameAndPicture(KQ_ShopMGR.a_inst.GetShopData(iShopID), vEntry);

        return SetImage(eEntry);
    }

    private static void CopyNameAndPicture(KQ_ShopData? vRow, KQ_ImageData vEntry)
    {
        var strContents = vRow?.a_strContents;
        vEntry.m_NAME = string.IsNullOrEmpty(strContents) ? vRow?.a_strName ?? "" : strContents;
        var strIcon = vRow?.a_strIcon;
        vEntry.m_ICON = string.IsNullOrEmpty(strIcon) ? SummonsCard : strIcon;
    }
}
