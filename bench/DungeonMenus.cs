using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Menus of dungeons, without a window and without a service. The menu of the tower and a list of 100 friends must each
/// open within half a second.
/// </summary>
public sealed class DungeonMenus : Topic
{
    /// <summary>Opens the menus of the tower and the raid in the town, and then the list of friends.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        KQ_ResMGR.a_inst.a_CheckRaidExplanation = true;
        KQ_ResMGR.a_inst.a_CheckKayaExplanation = true;
        CompileGame();
        Scenes.Load(KQ_Constant.m_strSceneTown);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI { a_vMainChar: not null });
        var town = (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!;

        MeasureOpening("the tower's menu", town.KayaPrepareBegin);
        town.KayaPrepareEnd();
        MeasureOpening("the raid's menu", town.RaidPrepareBegin);
        var list = town.GetPopupMenu(KQ_NpcPrepareMenu.Raid)!.Get<KQ_RaidPrepareCtrl>()!.m_vFriendListCTRL;
        var friends = Enumerable
            .Range(0, 100)
            .Select(i => new KQ_FriendInfo
            {
                a_strFriendName = $"Friend {i}",
                a_lExp = i * 977,
                a_eClassType = (KQ_ClassType)(1 + i % 3),
            });
        MeasureOpening("its list with 100 friends", () =>
        {
            list.Owner.SetActive(true);
            list.DoEntryFriend([.. friends]);
        });

        void MeasureOpening(string what, Action open)
        {
            double start = ProcessorTime();
            open();
            game.Step(2);
            Report($"{what}, opened for the first time", $"{ProcessorTime() - start, 9:F1} ms");
        }
    }
}
