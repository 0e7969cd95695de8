using System.Text;

namespace Orvane.Game.Tests;

/// <summary>
/// A client on an empty screen with a scripted web service. A call gets the replies that the test has planned for it,
/// and after these its usual successful reply. By default, the account has 100 gold and one hero, in the first slot.
/// </summary>
public sealed class AccountClient : GameClient
{
    /// <summary>The number of the account.</summary>
    public const long AccountNumber = 5;

    /// <summary>
    /// No reply, because the connection is lost. The game repeats such a call once before it tells the player, so this
    /// counts for both attempts.
    /// </summary>
    public const string NoReply = "lost";

    // Text keys of the message after a failed call, and of its buttons.
    public const string ConnectionError = "text_key_error_connect";
    public const string Retry = "text_key_ui_popup_retry";
    public const string Ignore = "text_key_ui_ignore";

    private const string BareScene = """
        <scene>
          <KQ_UIBase m_vRootUI="#root" m_vPopupUIs="#popups" m_vUICamera="#camera" />
          <UiCamera id="camera" />
          <ui id="root"><panel id="popups" size="fill fill" /></ui>
        </scene>
        """;

    private readonly List<(KQ_API Call, string Answer)> planned = [];
    private readonly Counter counter = new();

    /// <param name="loaded">False if the test itself wants to load the account.</param>
    public AccountClient(bool loaded = true)
    {
        Web.Transport = Answer;
        KQ_APICtrl.SetURL("http://localhost/");
        TestTables.Load();
        AddLayouts(("scenes/bare", BareScene));
        ChangeScene();
        if (!loaded)
            return;
        Run(Account.Load(onFinish: null));
        Requests.Clear();
    }

    public KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    /// <summary>The name and query of every request so far.</summary>
    public List<string> Requests { get; } = [];

    /// <summary>The names of all web calls so far.</summary>
    public IEnumerable<string> Calls => Requests.Select(request => request[..request.IndexOf('.')]);

    /// <summary>A callback that counts its runs in <see cref="CallbackRuns"/>.</summary>
    public Callback CountedCallback => new(counter, nameof(Counter.Count));

    public int CallbackRuns => counter.Runs;

    /// <summary>True while a popup asks the player to wait for the service.</summary>
    public bool ShowsWaitPopup => Find("popup_wait") != null;

    /// <summary>Writes a row: <c>Row("Type=1, Count=5")</c>.</summary>
    public static JsonNode Row(string members)
    {
        var row = JsonNode.Object();
        foreach (
            string[] pair in members
                .Split(", ", StringSplitOptions.RemoveEmptyEntries)
                .Select(member => member.Split('='))
        )
        {
            KQ_JSONCtrl.Set(row, pair[0], pair[1]);
        }
        return row;
    }

    /// <summary>Writes a table. Semicolons separate the rows.</summary>
    public static JsonNode Table(string rows) =>
        JsonNode.Array(rows.Split("; ", StringSplitOptions.RemoveEmptyEntries).Select(Row));

    /// <summary>Writes a valid reply with these tables. <see cref="Table"/> explains how to write one.</summary>
    public static string Reply(params string[] tables)
    {
        var reply = Row("result=0");
        foreach (var (number, rows) in tables.Index())
            reply[$"table{number}"] = Table(rows);
        return reply.ToString();
    }

    /// <summary>Writes the reply to a call that has sent a list: one result code for each entry.</summary>
    public static string ListReply(params int[] results)
    {
        var reply = Row("result=0");
        reply["DATA"] = JsonNode.Array(results.Select(result => JsonNode.Parse(Reply($"Result={result}"))!));
        return reply.ToString();
    }

    /// <summary>Gives the account daily missions 1, 2 and so on, each with one condition.</summary>
    public void GiveMissions(params (KQ_MissionConditionType Type, int Goal)[] conditions)
    {
        var ids = Enumerable.Range(1, conditions.Length).ToList();
        TestTables.ReplaceTable(KQ_ChartType.Mission, [.. ids.Select(id => $"iID={id}")]);
        foreach (var (id, (type, goal)) in ids.Zip(conditions))
        {
            var condition = TestTables.CreateRow<KQ_MissionConditionData>(
                $"btConditionType={(int)type} lGoalCount={goal}"
            );
            TestTables.Charts.GetData<KQ_MissionData>(KQ_ChartType.Mission, id)!.a_vCondition.Add(condition);
        }

        Account.LoadMISSIONs(JsonNode.Array(ids.Select(id => Row($"Mission ID={id}, GUID={100 + id}"))));
    }

    /// <summary>Returns the progress of the mission whose first condition has this type.</summary>
    public static int MissionProgressOf(KQ_MissionConditionType condition) =>
        KQ_MissionMGR
            .a_inst.Missions.Single(mission => mission.a_vMissionData.a_vCondition[0].a_eConditionType == condition)
            .a_iProgressValue;

    /// <summary>Lets the service accept the next progress of the missions.</summary>
    public void AcceptMissionProgress()
    {
        PlanReply(KQ_API.kq_mission_update, ListReply(0));
        PlanReply(KQ_API.kq_commit_update_mission, Reply("Result=0", "GUID=999"));
    }

    /// <summary>Sets the reply to the next call with this name. Several replies are used in turn.</summary>
    public void PlanReply(KQ_API call, string answer) =>
        planned.AddRange(Enumerable.Repeat((call, answer), answer == NoReply ? 2 : 1));

    public Coroutine StartCoroutine(IEnumerator routine) => Account.Start(routine);

    public void WaitForEndOf(Coroutine coroutine) => WaitFor(() => coroutine.IsDone);

    /// <summary>Taps a button as soon as possible. It is found by the text key of its caption.</summary>
    public void TapButton(string buttonKey) => WaitAndTap(Localization.Get(buttonKey));

    /// <summary>Opens another empty screen.</summary>
    public void ChangeScene()
    {
        Scenes.Load("bare");
        Step(2);
    }

    private static string Usual(KQ_API call) =>
        call switch
        {
            KQ_API.kq_login => Reply($"Game DB=7, Serial No={AccountNumber}, Now=2030-01-01 12:00:00"),
            KQ_API.kq_check_app_version => Reply("Result=2"),
            KQ_API.kq_change_accid => Reply("Result=0, Account Type=1, Account ID=user"),
            KQ_API.kq_load_nick => Reply("Result=0, Nick Name=Aldric"),
            KQ_API.kq_load_acc => Reply($"API Version=1, Slot Index=0, File Version=1, Device ID={Device.Current.Id}"),
            KQ_API.kq_load_data => Reply(
                "Table Type=2",
                "Type=1, Count=100",
                "Table Type=3",
                "Slot Index=0, Class ID=1, Serial No=11, Inven MAX=60"
            ),
            KQ_API.kq_guild_load => Reply("GuildNo=0"),
            KQ_API.kq_load_costume or KQ_API.kq_load_chat_group => Reply(""),
            >= KQ_API.kq_save_resource and <= KQ_API.kq_save_stage => ListReply(0),
            _ => Reply("Result=0", ""),
        };

    private Task<byte[]> Answer(WebTransfer request, CancellationToken abort)
    {
        Requests.Add(request.Address[(request.Address.LastIndexOf('/') + 1)..]);
        var call = Enum.Parse<KQ_API>(Calls.Last());
        int place = planned.FindIndex(plan => plan.Call == call);
        string answer = place < 0 ? Usual(call) : planned[place].Answer;
        if (place >= 0)
            planned.RemoveAt(place);
        return answer == NoReply
            ? Task.FromException<byte[]>(new IOException("lost"))
            : Task.FromResult(Encoding.UTF8.GetBytes(answer));
    }

    private sealed class Counter
    {
        public int Runs { get; private set; }

        public void Count() => Runs++;
    }
}
