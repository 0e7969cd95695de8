using System.Text;

namespace Orvane.Game.Tests;

/// <summary>A client with a hero in the real stage scene, without the service. The level's script is empty.</summary>
public sealed class StageClient : GameClient
{
    public const int StageID = 77;

    /// <param name="type">The mode that is played.</param>
    /// <param name="stageColumns">
    /// More columns of the stage's table row. The row already has an ID and time limits of 40, 60 and 120 seconds.
    /// </param>
    /// <param name="prepare">Runs after the tables were loaded and before the stage starts.</param>
    /// <param name="scene">The scene in which the stage takes place.</param>
    public StageClient(
        KQ_StageType type = KQ_StageType.mission,
        string stageColumns = "",
        Action? prepare = null,
        string scene = "stage_fields"
    )
    {
        TestTables.Load();
        TestTables.ReplaceTable(
            KQ_ChartType.Stage,
            $"iID={StageID} btType={(int)type} fTime0=40 fTime1=60 fTime2=120 iDropMAX=2 iChapter=4 {stageColumns}"
        );
        SampleGame.Begin();
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        KQ_ResMGR.a_inst.a_iCurrentStageID = StageID;
        prepare?.Invoke();
        GoTo(scene);
        WaitFor(() => Stage.a_vMainChar.Exists());
        Step();
    }

    public KQ_PlayUI Stage => (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;

    public KQ_GamePanelCtrl Panel => Stage.a_vGamePanel!;

    public KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    /// <summary>The web calls since <see cref="AnswerCalls"/>, by their names.</summary>
    public List<string> Calls { get; } = [];

    /// <summary>Adds a bot to the stage. Call this in the constructor's <c>prepare</c>.</summary>
    public static void AddBot(KQ_ClassType kind, string name = "Kestrel", Vector3 place = default) =>
        KQ_ResMGR.a_inst.AddBOT(
            vBotITEMs: null,
            vBOTSKILLs: null,
            vBOTCOSTUMEs: null,
            vANCIENT: null,
            lExp: 0,
            eGearSet: 0,
            kind,
            name,
            place,
            vRot: default,
            KQ_RelationType.alliance,
            0,
            "",
            iGuildSymbolID: -1
        );

    /// <summary>Gives the hero gold and the bonus of events, as a kill does.</summary>
    public void EarnGold(long gold)
    {
        Hero.AddGold(gold);
        Hero.EventGold(gold);
    }

    /// <summary>Lets whole seconds pass in frames of a quarter of a second.</summary>
    public void SkipSeconds(int seconds) => Step(4 * seconds, 0.25f);

    /// <summary>Connects the game to a web service that accepts every call.</summary>
    public void AnswerCalls() => AnswerCalls(KQ_API.count, Task.FromResult(""));

    /// <summary>Connects the game to a web service that accepts every call. One of them gets its own reply.</summary>
    public void AnswerCalls(KQ_API specialCall, Task<string> reply)
    {
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        SampleGame.Account.a_bDBSync = true;
        KQ_APICtrl.SetURL("http://localhost/");
        Web.Transport = async (request, _) =>
        {
            string call = request.Address.Split('/')[^1].Split('.')[0];
            Calls.Add(call);
            return Encoding.UTF8.GetBytes(call == $"{specialCall}" ? await reply : AccountClient.Reply("Result=0", ""));
        };
    }
}
