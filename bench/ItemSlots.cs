using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>The item slot. Budget: 0.1 ms to make and fill one, 0.02 ms to fill it again.</summary>
internal sealed class ItemSlots : Topic
{
    public override void Run()
    {
        using var client = new TestClient();
        using var folder = new TempFolder();
        client.UseDevice(folder.Path, Repository.BuiltContent);
        client.OpenBuiltContent();
        KQ_ResMGR.a_inst.Initialize();
        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.ResetSlotIndex(0);
        var screen = new SceneObject("screen").Add<KQ_UIBase>().Owner;
        var items = KQ_ItemData
            .a_vBookItemData.Take(40)
            .Select(
                (row, i) =>
                {
                    var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
                    (item.a_eGrade, item.a_iUpgrade, item.a_iReinforce) = ((KQ_ItemGradeType)(i % 8), 1 + i, i / 2);
                    item.CreateOption();
                    return item;
                }
            )
            .ToArray();

        int turn = 0;
        foreach (string path in (string[])[KQ_Constant.m_strItemSmallUI, KQ_Constant.m_strItemUI])
        {
            var template = KQ_ResMGR.a_inst.Load<SceneObject>(path)!;
            Measure($"{template.Name}: made, filled and destroyed", () => Fill(template.Clone(screen)).DestroyNow());
            Measure("  beside the bare clone", () => template.Clone(screen).DestroyNow());
            var kept = template.Clone(screen);
            Measure("  made as new and filled again", () =>
            {
                kept.Get<KQ_ItemCtrl>()!.ResetToEmpty();
                Fill(kept);
            });
        }

        SceneObject Fill(SceneObject slot)
        {
            slot.Get<KQ_ItemCtrl>()!.ResetITEM(items[turn++ % items.Length], KQ_InventoryIconType.small, true);
            return slot;
        }
    }
}
