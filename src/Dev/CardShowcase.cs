namespace Orvane.Dev;

/// <summary>The developers' scene "dev_cards": the cards of received items, and the row of buffs.</summary>
public sealed class CardShowcase : KQ_UIBase
{
    [Needed]
    public SceneObject m_vBuffs = null!;

    /// <summary>Deals so many new items, of all grades in turn; with none, a drawn resource.</summary>
    public void Deal(int iCount)
    {
        var vShop = KQ_ShopMGR.a_inst;
        vShop.a_vPurchaseGearGUID.Clear();
        vShop.a_vRandResourceItem.Add(
            new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 15 }
        );
        var vHero = SampleGame.Account.GetCharacterDB()!;
        for (var i = 0; i < iCount; i++)
        {
            var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[i * 23])!;
            (vItem.a_lGUID, vItem.a_eGrade) = (
                vHero.a_vITEMs.Count + 1,
                (KQ_ItemGradeType)((5 + 3 * i) % (int)KQ_ItemGradeType.count)
            );
            vItem.CreateOption();
            vHero.AddITEM(vItem, true);
            vShop.a_vPurchaseGearGUID.Add(vItem.a_lGUID);
        }

        KQ_ShopResultItemCtrl.Open(KQ_RewardType.Shop, SHOW_ACTION_TYPE.Pick, iCount);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        var vHero = SampleGame.Account.GetCharacterDB()!;
        vHero.a_dicAncientForce[21101] = new KQ_AncientForce(21101, true);
        foreach (
            var (iBuff, iSeconds) in ((int, int)[])
                [(4, 90_001), (1, 3_630), (3, 59), (KQ_StageConsumables.m_iAttackBuff, 86_400)]
        )
        {
            vHero.a_vBuffCMD.AddBuff(iBuff, iSeconds, 0);
        }

        CreateBuffRoot(m_vBuffs);
        a_vBuffRoot!.AddNoBuffItem(KQ_NoBuff.AncientForce);
        a_vBuffRoot.AddNoBuffItem(KQ_NoBuff.AncientSoul);
    }
}
