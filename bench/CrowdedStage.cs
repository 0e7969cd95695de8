using System.Reflection;
using Orvane.Game;
using Orvane.Testing;
using P6NetCommon;

namespace Orvane.Bench;

/// <summary>
/// One client among 29 others who run and fight, without window or service: their records are handed to the screen. A
/// frame must stay under 4 ms, and the frame in which a player is built under 16 ms. Among the seven others of a free
/// fight, with its whole panel, a frame has 3 ms, and in a full plunder with core, guards and board 4 ms. A trial with
/// 15 players, their list and 40 monsters has 3 ms, and makes no garbage.
/// </summary>
public sealed class CrowdedStage : Topic
{
    private const int FirstID = 5000,
        FramesBetweenRecords = 10,
        TrialMonsters = 40,
        FramesToFillPools = 4500;

    public override void Run()
    {
        Crowd(11100, 29);
        Crowd(10050100, 7);
        Crowd(8000001, 19);
        Crowd(1010100, 14);
    }

    private void Crowd(int stageID, int others)
    {
        using var game = BenchGame.Offline();
        Desktop.Precompiler.Start(typeof(Client).Assembly, typeof(KQ_UIBase).Assembly).Join();
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageID);
        typeof(KQ_StageData)
            .GetField("m_bUseNET", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(row, false);
        var door = new SceneObject("door");
        door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() }).LoadStage(stageID);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, 3000);
        game.Step(90);
        var stage = (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;
        stage.ExpectEntrants();

        var joins = Enumerable.Range(0, others).Select(i => Join(game, stage, i, 1)).ToList();
        Report(
            "the frames in which the first player of each class is built",
            string.Join(' ', joins.Take(3).Select(ms => $"{ms, 6:F2} ms"))
        );
        Report("the longest for any later one", $"{joins.Skip(3).Max(), 9:F2} ms");
        Report("the frame in which three answer a newcomer", $"{Join(game, stage, 0, 3), 9:F2} ms");

        if (stage.a_eStageType == KQ_StageType.plunder)
        {
            stage.PlunderBuffTimer(0);
            Array.ForEach([1, 2], group => stage.OnCS_MONSPAWN_ACK(new() { iSpawnID = group }));
        }
        else if (stage.a_eStageType == KQ_StageType.freefight)
        {
            stage.FreeFightOnBuff(
                new()
                {
                    lAccountNo = FirstID,
                    iBuffID = 106,
                    iDuration = 3000,
                }
            );
            stage.FreeFightOnBuff(
                new()
                {
                    lAccountNo = FirstID + 1,
                    iBuffID = 101,
                    iDuration = 3000,
                }
            );
            stage.FreeFightPreBuffNotice(new() { lValue = 102 });
            stage.a_vGamePanel!.OnFreeFightKillBoard(12, 200, 12);
        }

        var monsters = stage.a_eStageType == KQ_StageType.subjugate ? Swarm(game, stage) : [];
        int frame = 0;
        var stick = new CC_JOYCMD
        {
            m_btUnitTYPE = (byte)KQ_UnitType.Char,
            m_vCMDs = [.. new bool[(int)KQ_JoyCMD.Count]],
        };

        // The pools of effects and numbers grow until they have met their busiest moment.
        for (int i = 0; i < FramesToFillPools && monsters.Length > 0; i++)
            Frame();
        Measure(
            $"a frame among {others} who run and "
                + $"strike{(monsters.Length > 0 ? $", and {monsters.Length} monsters" : "")}",
            Frame
        );

        void Frame()
        {
            foreach (var monster in monsters)
                monster.SetHP(monster.a_iMaxHP);
            stage.a_vMainChar!.SetHP(stage.a_vMainChar.a_iMaxHP);
            for (int i = frame++ % FramesBetweenRecords; i < others; i += FramesBetweenRecords)
            {
                var other = stage.FindCHAR(FirstID + i)!;
                other.SetHP(other.a_iMaxHP);
                var place = other.Owner.Position;
                (stick.m_lUnitID, stick.m_fPosX, stick.m_fPosZ) = (other.m_lUnitID, place.X, place.Z);
                stick.m_iMoveDIR = stick.m_iLocalDIR = (i + frame / 30) % KQ_Netstick.m_iDirectionCount;
                stick.m_vCMDs[(int)KQ_JoyCMD.Attack] = (i + frame / 120) % 2 == 0;
                stage.OnCC_JOYCMD(stick);
                if (monsters.Length > 0)
                {
                    stage.a_vGamePanel!.a_vSubjugatePlayerListCtrl!.SetContributeLabel(
                        other.m_lUnitID,
                        (frame / 60 + i) % 100
                    );
                }
            }

            game.Client.Frame(TestClient.FrameSeconds);
        }
    }

    private static KQ_UnitBase[] Swarm(TestClient game, KQ_PlayUI stage)
    {
        KQ_UnitBase[] Monsters() =>
            [.. stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];
        game.Pass(2);
        var pack = Monsters();
        for (int i = pack.Length; i < TrialMonsters; i++)
        {
            var (twin, place) = (pack[i % pack.Length], new Vector3(i % 8 - 4, 0, i / 8 - 3));
            stage.SpawnUNIT(
                twin.a_vSpawnData!,
                KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(twin.a_vUnitBaseDB!.a_vUnitBaseData!),
                place,
                place,
                20000 + i,
                null
            );
        }

        var fullLife = typeof(KQ_UnitBase).GetField("m_iMaxHP", BindingFlags.Instance | BindingFlags.NonPublic)!;
        Array.ForEach(Monsters(), monster => fullLife.SetValue(monster, int.MaxValue / 2));
        return Monsters();
    }

    private static double Join(TestClient game, KQ_PlayUI stage, int first, int count)
    {
        double start = ProcessorTime();
        for (int i = first; i < first + count; i++)
        {
            var state = new CC_UNIT_DATA
            {
                m_iHP = int.MaxValue,
                m_lHostID = FirstID + i,
                m_fPosX = i % 6 - 3,
                m_fPosZ = i / 6 - 3,
            };
            var bundle = new CC_ENTER(state)
            {
                m_lUnitID = FirstID + i,
                m_strNickName = $"Player {i}",
                m_bReply = count == 1,
            };
            stage.a_vMainChar!.a_vCharacterDB!.WriteToRecord(bundle);
            bundle.m_iClassID = 1 + i % 3;
            stage.OnCC_ENTER(bundle);
        }

        game.Client.Frame(TestClient.FrameSeconds);
        return ProcessorTime() - start;
    }
}
