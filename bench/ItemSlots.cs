using Orvane.Game;

namespace Orvane.Bench;

/// <summary>
/// Item slots. Creating and filling a slot must take less than 0.1 ms, and filling it again less than 0.02 ms.
/// </summary>
internal sealed class ItemSlots : Topic
{
    private const int ItemCount = 40;

    /// <summary>Measures a small and a large slot: created and filled, only created, and filled again.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        var screen = new SceneObject("screen").Add<KQ_UIBase>().Owner;
        var items = KQ_ItemData.a_vBookItemData.Take(ItemCount).Select(CreateItem).ToArray();

        int nextItem = 0;
        foreach (string path in (string[])[KQ_Constant.m_strItemSmallUI, KQ_Constant.m_strItemUI])
        {
            var template = KQ_ResMGR.a_inst.Load<SceneObject>(path)!;
            Measure($"{template.Name}: create, fill and destroy", () => Fill(template.Clone(screen)).DestroyNow());
            Measure("  for comparison: without filling", () => template.Clone(screen).DestroyNow());
            var slot = template.Clone(screen);
            Measure("  empty and fill again", () =>
            {
                slot.Get<KQ_ItemCtrl>()!.ResetToEmpty();
                Fill(slot);
            });
        }

        SceneObject Fill(SceneObject slot)
        {
            var item = items[nextItem++ % items.Length];
            slot.Get<KQ_ItemCtrl>()!.ResetITEM(item, KQ_InventoryIconType.small, bEnableDIFF: true);
            return slot;
        }
    }

    private static KQ_GearItem CreateItem(KQ_ItemData row, int index)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        item.a_eGrade = (KQ_ItemGradeType)(index % 8);
        item.a_iUpgrade = 1 + index;
        item.a_iReinforce = index / 2;
        item.CreateOption();
        return item;
    }
}
