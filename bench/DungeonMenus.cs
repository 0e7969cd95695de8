using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Without a window or a service. The tower's menu and a list of 100 friends must each open within half a second.
/// </summary>
public sealed class DungeonMenus : Topic
{
    public override void Run()
    {
        using var game = BenchGame.Offline();
        KQ_ResMGR.a_inst.a_CheckKayaExplanation = KQ_ResMGR.a_inst.a_CheckRaidExplanation = true;
        Desktop.Precompiler.Start(typeof(Client).Assembly, typeof(KQ_UIBase).Assembly).Join();
        Scenes.Load(KQ_Constant.m_strSceneTown);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI { a_vMainChar: not null });
        var town = (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!;

        FirstTime("the tower's menu", town.KayaPrepareBegin);
        town.KayaPrepareEnd();
        FirstTime("the raid's menu", town.RaidPrepareBegin);
        var list = town.GetPopupMenu(KQ_NpcPrepareMenu.Raid)!.Get<KQ_RaidPrepareCtrl>()!.m_vFriendListCTRL;
        var friends = Enumerable
            .Range(0, 100)
            .Select(i => new KQ_FriendInfo
            {
                a_strFriendName = $"Friend {i}",
                a_lExp = i * 977,
                a_eClassType = (KQ_ClassType)(1 + i % 3),
            });
        FirstTime("its list with 100 friends", () =>
        {
            list.Owner.SetActive(true);
            list.DoEntryFriend([.. friends]);
        });

        void FirstTime(string what, Action open)
        {
            double start = ProcessorTime();
            open();
            game.Step(2);
            Report($"{what}, opened for the first time", $"{ProcessorTime() - start, 9:F1} ms");
        }
    }
}
