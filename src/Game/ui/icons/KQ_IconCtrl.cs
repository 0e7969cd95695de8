namespace Orvane.Game;

/// <summary>
/// The picture of anything that is not an item, as large as the widget it is put into. Every show operation answers the
/// entry that it showed, whose name key is the caption, or none.
/// </summary>
public class KQ_IconCtrl : KQ_SimpleComp
{
    /// <summary>The sub index of a currency's plain picture; from 1 on they are ever larger piles.</summary>
    public const int m_iPlainPicture = -1;

    [AssetName(typeof(Drawing))]
    private const string SummonsCard = "card_silver";

    [TextKey]
    private const string RandomHalconKey = "text_key_shop_item_105007";

    [TextKey]
    private const string GearKey = "text_key_shop_grant_gear_help";

    /// <summary>Every sprite of the icon; one at most is shown.</summary>
    public Sprite?[]? m_vIconOBJs;

    /// <summary>The kind table, in the order of <see cref="IMAGE_TYPE"/>.</summary>
    public KQ_ImageData?[]? m_vImageDATA;

    public Sprite?[]? a_vIconOBJs => m_vIconOBJs;

    /// <summary>One more icon under the parent; earlier ones stay.</summary>
    public static KQ_IconCtrl? CreateImageCTRL(SceneObject? vTemplate, SceneObject? vParent)
    {
        var vOBJ = vParent.Exists() ? KQ_ResMGR.a_inst.Instantiate(vTemplate, vParent, false) : null;
        var vIcon = vOBJ.OrNull()?.Get<KQ_IconCtrl>();
        if (!vIcon.Exists())
            vOBJ.OrNull()?.Destroy();

        return vIcon;
    }

    public static IMAGE_TYPE GetGoldType(int iSubIndex) =>
        PileOf(iSubIndex, IMAGE_TYPE.gold_icon, IMAGE_TYPE.gold_1, IMAGE_TYPE.gold_4);

    public static IMAGE_TYPE GetOdinType(int iSubIndex) =>
        PileOf(iSubIndex, IMAGE_TYPE.odin_icon, IMAGE_TYPE.odin_1, IMAGE_TYPE.odin_4);

    public static IMAGE_TYPE GetAdvpoint(int iSubIndex) =>
        IMAGE_TYPE.Progress_1 + (iSubIndex is >= 1 and <= 4 ? iSubIndex - 1 : 0);

    public KQ_ImageData? GetImageData(IMAGE_TYPE eType) => m_vImageDATA?.ElementAtOrDefault((int)eType);

    public void DisableImgs()
    {
        foreach (var vSprite in m_vIconOBJs ?? [])
            vSprite.OrNull()?.Owner.SetActive(false);
    }

    /// <summary>A kind that the table lacks leaves the icon empty.</summary>
    public KQ_ImageData? SetImage(IMAGE_TYPE eType)
    {
        DisableImgs();
        if (GetImageData(eType) is not { } vData || !vData.m_SPRITE.Exists())
            return null;

        vData.m_SPRITE.Owner.SetActive(true);
        vData.m_SPRITE.SpriteName = vData.m_ICON;
        return vData;
    }

    /// <param name="iShopID">The catalogue entry, for a shop grant.</param>
    /// <param name="strSubExplain">Becomes the key of the resource's explanation, if the resource has a row.</param>
    public KQ_ImageData? SetResourceImage(KQ_ResourceType eType, int iShopID, int iSubIndex, ref string? strSubExplain)
    {
        if (KQ_ResourceData.GetData(eType) is { } vRow)
            strSubExplain = vRow.a_strSubExplain;

        return eType switch
        {
            KQ_ResourceType.item => SetShopGrantImage(iShopID, ref strSubExplain),
            KQ_ResourceType.gold => SetImage(GetGoldType(iSubIndex)),
            KQ_ResourceType.odin => SetImage(GetOdinType(iSubIndex)),
            KQ_ResourceType.adv_point => SetImage(GetAdvpoint(iSubIndex)),
            _ => IconKinds.OfResource.TryGetValue(eType, out var eKind) ? SetImage(eKind) : null,
        };
    }

    /// <param name="iShopID">For a halcon reward, its element.</param>
    public KQ_ImageData? MissionRewardResource(
        KQ_MissionRewardType eType,
        int iShopID,
        int iSubIndex,
        ref string? strSubExplain
    )
    {
        if (!IconKinds.ResourceOfReward.TryGetValue(eType, out var eResource))
            return null;

        eResource += eType == KQ_MissionRewardType.halcon ? iShopID : 0;
        var vData = SetResourceImage(eResource, iShopID, iSubIndex, ref strSubExplain);
        if (eType == KQ_MissionRewardType.halcon_random)
            strSubExplain = RandomHalconKey;

        return vData;
    }

    /// <param name="bApply">Gives the mark of an ancient force its element's colour.</param>
    public KQ_ImageData? SetBuffImage(
        KQ_BuffType eType,
        KQ_InfluenceType eInfluence,
        KQ_ElementType eElement,
        bool bApply
    )
    {
        if (eType == KQ_BuffType.AncientSoul)
            return SetImage(IMAGE_TYPE.ancient_soul_buff);

        if (eType != KQ_BuffType.AncientForce || GetImageData(IMAGE_TYPE.ancient_buff) is not { } vData)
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

    /// <summary>Tints the entry's sprite in the colour of an element drawn by chance.</summary>
    public KQ_ImageData? ResetMiniAncientIconGroup(KQ_ImageData? vData)
    {
        vData
            ?.m_SPRITE.OrNull()
            ?.Colour = KQ_ResMGR.GetElementColor((KQ_ElementType)KQ_Util.Random((int)KQ_ElementType.Count));
        return vData;
    }

    private static IMAGE_TYPE PileOf(int iSubIndex, IMAGE_TYPE ePlain, IMAGE_TYPE eSmallest, IMAGE_TYPE eUsual) =>
        iSubIndex switch
        {
            m_iPlainPicture => ePlain,
            >= 1 and <= 6 => eSmallest + (iSubIndex - 1),
            _ => eUsual,
        };

    private KQ_ImageData? SetImageIfAny(IMAGE_TYPE? eType) => eType is { } eKind ? SetImage(eKind) : null;

    private KQ_ImageData? SetShopGrantImage(int iShopID, ref string? strSubExplain)
    {
        var vRow = KQ_ShopMGR.a_inst.GetShopData(iShopID);
        strSubExplain = vRow?.a_eGoodsType switch
        {
            KQ_ShopGoodsType.item => GearKey,
            KQ_ShopGoodsType.random_halcon => RandomHalconKey,
            _ => strSubExplain,
        };
        if (GetImageData(IMAGE_TYPE.halcon_random_OR_item_summons) is { } vData)
        {
            vData.m_NAME = vRow is { a_strContents.Length: > 0 } ? vRow.a_strContents : vRow?.a_strName ?? "";
            vData.m_ICON = vRow is { a_strIcon.Length: > 0 } ? vRow.a_strIcon : SummonsCard;
        }

        return SetImage(IMAGE_TYPE.halcon_random_OR_item_summons);
    }
}
