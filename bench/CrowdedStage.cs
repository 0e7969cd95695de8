using System.Reflection;
using Orvane.Game;
using Orvane.Testing;
using P6NetCommon;

namespace Orvane.Bench;

/// <summary>
/// Stages full of players, as one client sees them, without a window and without a service. The messages of the other
/// players are passed directly to the screen.
/// <para>
/// With 29 others who run and fight, a frame must take less than 4 ms, and the frame in which a player appears less
/// than 16 ms. The limit is also 4 ms for a full plunder, and 3 ms for a free fight of eight players. It is 3 ms for
/// the Trial of Valour with 15 players and 40 monsters, which must also allocate no memory.
/// </para>
/// </summary>
public sealed class CrowdedStage : Topic
{
    private const int PlunderStageId = 8000001;
    private const int FirstPlayerId = 5000;
    private const int FirstMonsterId = 20000;

    // Each of the other players sends a message in every tenth frame.
    private const int FramesPerMessage = 10;
    private const int TrialMonsters = 40;

    // After this number of frames, the pools of effects and damage numbers are large enough for the busiest moment.
    private const int FramesToFillPools = 4500;

    public override void Run()
    {
        MeasureStage(stageId: 11100, otherPlayers: 29);
        MeasureStage(StageIds.FreeFight, otherPlayers: 7);
        MeasureStage(PlunderStageId, otherPlayers: 19);
        MeasureStage(StageIds.Trial, otherPlayers: 14);
    }

    /// <summary>Fills a stage with players, and measures how they appear and a frame of the fight.</summary>
    private static void MeasureStage(int stageId, int otherPlayers)
    {
        using var game = BenchGame.Offline();
        CompileGame();
        var stage = EnterStage(game, stageId);

        var joinTimes = Enumerable
            .Range(0, otherPlayers)
            .Select(i => MeasureJoin(game, stage, firstPlayer: i, playerCount: 1))
            .ToList();
        Report(
            "the frames in which the first player of each class is built",
            string.Join(' ', joinTimes.Take(3).Select(milliseconds => $"{milliseconds, 6:F2} ms"))
        );
        Report("the longest for any later one", $"{joinTimes.Skip(3).Max(), 9:F2} ms");
        double answerTime = MeasureJoin(game, stage, firstPlayer: 0, playerCount: 3);
        Report("the frame in which three answer a newcomer", $"{answerTime, 9:F2} ms");

        KQ_UnitBase[] monsters = [];
        if (stage.a_eStageType == KQ_StageType.plunder)
            StartPlunder(stage);
        else if (stage.a_eStageType == KQ_StageType.freefight)
            ShowFreeFightPanel(stage);
        else if (stage.a_eStageType == KQ_StageType.subjugate)
            monsters = AddMonsters(game, stage);

        var fight = new Fight(game, stage, otherPlayers, monsters);
        if (monsters.Length > 0)
        {
            for (int i = 0; i < FramesToFillPools; i++)
                fight.RunFrame();
        }

        string andMonsters = monsters.Length > 0 ? $", and {monsters.Length} monsters" : "";
        Measure($"a frame among {otherPlayers} players who run and attack{andMonsters}", fight.RunFrame);
    }

    /// <summary>Opens a stage that normally needs the room server.</summary>
    private static KQ_PlayUI EnterStage(TestClient game, int stageId)
    {
        // Only the stage table can say that a stage needs the server, so the game has no method to change that.
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId);
        typeof(KQ_StageData)
            .GetField("m_bUseNET", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(row, false);

        var owner = new SceneObject("stage loader");
        var sceneLoader = owner.Add<KQ_SceneLoader>();
        owner.Add(new KQ_StageCtrl { a_vLoader = sceneLoader }).LoadStage(stageId);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, frames: 3000);

        // The first frames of a stage still create things, so they are not measured.
        game.Step(frames: 90);
        var stage = (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;
        stage.PreloadHeroModels();
        return stage;
    }

    /// <summary>Lets the core and its guards appear.</summary>
    private static void StartPlunder(KQ_PlayUI stage)
    {
        stage.PlunderBuffTimer(0);
        stage.OnCS_MONSPAWN_ACK(new CS_MONSPAWN_ACK { iSpawnID = 1 });
        stage.OnCS_MONSPAWN_ACK(new CS_MONSPAWN_ACK { iSpawnID = 2 });
    }

    /// <summary>Shows everything that the panel of a free fight can contain at the same time.</summary>
    private static void ShowFreeFightPanel(KQ_PlayUI stage)
    {
        AddBuff(FirstPlayerId, buffId: 106);
        AddBuff(FirstPlayerId + 1, buffId: 101);
        stage.FreeFightPreBuffNotice(new CS_MELEENOTICE_ACK { lValue = 102 });
        stage.a_vGamePanel!.OnFreeFightKillBoard(iKILL: 12, iPoint: 200, iBestKILL: 12);

        void AddBuff(long account, int buffId) =>
            stage.FreeFightOnBuff(
                new()
                {
                    lAccountNo = account,
                    iBuffID = buffId,
                    iDuration = 3000,
                }
            );
    }

    /// <summary>
    /// Copies the monsters of the stage until there are enough, and gives them so much health that none dies. Returns
    /// all of them.
    /// </summary>
    private static KQ_UnitBase[] AddMonsters(TestClient game, KQ_PlayUI stage)
    {
        game.Wait(2);
        var originals = GetMonsters();
        for (int i = originals.Length; i < TrialMonsters; i++)
        {
            var original = originals[i % originals.Length];
            var place = new Vector3(i % 8 - 4, 0, i / 8 - 3);
            var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(original.a_vUnitBaseDB!.a_vUnitBaseData!);
            stage.SpawnUNIT(original.a_vSpawnData!, record, place, place, FirstMonsterId + i, null);
        }

        var maxHealth = typeof(KQ_UnitBase).GetField("m_iMaxHP", BindingFlags.Instance | BindingFlags.NonPublic)!;
        foreach (var monster in GetMonsters())
            maxHealth.SetValue(monster, int.MaxValue / 2);

        return GetMonsters();

        KQ_UnitBase[] GetMonsters() =>
            [.. stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];
    }

    /// <summary>
    /// Lets players enter the stage, and returns the processor time of the frame in which they appear.
    /// </summary>
    private static double MeasureJoin(TestClient game, KQ_PlayUI stage, int firstPlayer, int playerCount)
    {
        double start = ProcessorTime();
        for (int i = firstPlayer; i < firstPlayer + playerCount; i++)
        {
            var state = new CC_UNIT_DATA
            {
                m_iHP = int.MaxValue,
                m_lHostID = FirstPlayerId + i,
                m_fPosX = i % 6 - 3,
                m_fPosZ = i / 6 - 3,
            };
            var record = new CC_ENTER(state)
            {
                m_lUnitID = FirstPlayerId + i,
                m_strNickName = $"Player {i}",
                m_bReply = playerCount == 1,
            };
            stage.a_vMainChar!.a_vCharacterDB!.WriteToRecord(record);
            record.m_iClassID = 1 + i % 3;
            stage.OnCC_ENTER(record);
        }

        game.Client.Frame(TestClient.FrameSeconds);
        return ProcessorTime() - start;
    }

    /// <summary>Lets the other players run in changing directions and attack now and then. Nobody dies.</summary>
    private sealed class Fight(TestClient game, KQ_PlayUI stage, int otherPlayers, KQ_UnitBase[] monsters)
    {
        private readonly CC_JOYCMD stick = new()
        {
            m_btUnitTYPE = (byte)KQ_UnitType.Char,
            m_vCMDs = [.. new bool[(int)KQ_JoyCMD.Count]],
        };
        private int frame;

        /// <summary>Heals all units, sends the messages of some players, and runs a frame of the game.</summary>
        public void RunFrame()
        {
            foreach (var monster in monsters)
                monster.SetHP(monster.a_iMaxHP);

            stage.a_vMainChar!.SetHP(stage.a_vMainChar.a_iMaxHP);
            int firstSender = frame % FramesPerMessage;
            frame++;
            for (int i = firstSender; i < otherPlayers; i += FramesPerMessage)
                SendStick(i);

            game.Client.Frame(TestClient.FrameSeconds);
        }

        /// <summary>Tells the screen in which direction a player runs, and whether the player attacks.</summary>
        private void SendStick(int player)
        {
            const int framesPerDirection = 30;
            const int framesPerAttack = 120;

            var hero = stage.FindCHAR(FirstPlayerId + player)!;
            hero.SetHP(hero.a_iMaxHP);
            var place = hero.Owner.Position;
            int direction = (player + frame / framesPerDirection) % KQ_Netstick.m_iDirectionCount;
            stick.m_lUnitID = hero.m_lUnitID;
            stick.m_fPosX = place.X;
            stick.m_fPosZ = place.Z;
            stick.m_iLocalDIR = direction;
            stick.m_iMoveDIR = direction;
            stick.m_vCMDs[(int)KQ_JoyCMD.Attack] = (player + frame / framesPerAttack) % 2 == 0;
            stage.OnCC_JOYCMD(stick);

            // The trial lists the players with their share of the damage.
            if (monsters.Length > 0)
            {
                var playerList = stage.a_vGamePanel!.a_vSubjugatePlayerListCtrl!;
                playerList.SetContributeLabel(hero.m_lUnitID, (frame / 60 + player) % 100);
            }
        }
    }
}
