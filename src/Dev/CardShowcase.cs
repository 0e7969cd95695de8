namespace Orvane.Dev;

/// <summary>
/// The screen of the scene "dev_cards", which shows the cards of received items and the icons of active buffs.
/// </summary>
public sealed class CardShowcase : KQ_UIBase
{
    private const int AncientSet = 21101;

    [Needed]
    public SceneObject m_vBuffs = null!;

    /// <summary>
    /// Shows the result of a purchase: new items of different grades, or a resource if the count is 0.
    /// </summary>
    public void Deal(int iCount)
    {
        var vShop = KQ_ShopMGR.a_inst;
        vShop.a_vPurchaseGearGUID.Clear();

        // Beside items, the game must not show this resource, because one can be left over from an earlier reward.
        vShop.a_vRandResourceItem.Add(
            new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 15 }
        );

        var vHero = SampleGame.Account.GetCharacterDB()!;
        for (var i = 0; i < iCount; i++)
        {
            // The steps between rows and grades are chosen so that the cards look as different as possible.
            var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[i * 23])!;
            vItem.a_lGUID = vHero.a_vITEMs.Count + 1;
            vItem.a_eGrade = (KQ_ItemGradeType)((5 + 3 * i) % (int)KQ_ItemGradeType.count);
            vItem.CreateOption();
            vHero.AddITEM(vItem, bNew: true);
            vShop.a_vPurchaseGearGUID.Add(vItem.a_lGUID);
        }

        KQ_ShopResultItemCtrl.Open(KQ_RewardType.Shop, SHOW_ACTION_TYPE.Pick, iCount);
    }

    /// <summary>Gives the sample hero several buffs and shows their icons.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        var vHero = SampleGame.Account.GetCharacterDB()!;
        vHero.a_dicAncientForce[AncientSet] = new KQ_AncientForce(AncientSet, bApplying: true);

        // The durations show all formats: days, hours, seconds, and exactly one day.
        vHero.a_vBuffCMD.AddBuff(iBuffID: 4, iDuration: 90_001, iCool: 0);
        vHero.a_vBuffCMD.AddBuff(iBuffID: 1, iDuration: 3_630, iCool: 0);
        vHero.a_vBuffCMD.AddBuff(iBuffID: 3, iDuration: 59, iCool: 0);
        vHero.a_vBuffCMD.AddBuff(KQ_StageConsumables.m_iAttackBuff, iDuration: 86_400, iCool: 0);

        CreateBuffRoot(m_vBuffs);
        a_vBuffRoot!.AddNoBuffItem(KQ_NoBuff.AncientForce);
        a_vBuffRoot.AddNoBuffItem(KQ_NoBuff.AncientSoul);
    }
}
