using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that every call and message of the protocol is both sent and handled, or is listed as unused.
/// </summary>
public sealed class ProtocolUsageTests
{
    private static readonly string[] IdleCalls =
    [
        "kq_logout",
        "kq_load_item",
        "kq_load_skill",
        "kq_load_stage",
        "kq_stage_result_item_commit",
        "kq_load_friend_sns",
        "kq_save_guild_notice",
        "kq_load_guild_notice",
    ];

    private static readonly string[] IdleMessages =
    [
        "CS_GUILDMEMBERCON_REQ",
        "CS_GUILDMEMBERCON_ACK",
        "CS_BATTLESCHEDULE_REQ",
        "CS_BATTLEMAPLIST_REQ",
        "CS_BATTLEMAPLIST_ACK",
        "CS_CHARINFO_ACK",
        "CS_HEARTBEAT_ACK",
        "CS_FRIENDINSQUARE_REQ",
        "CS_FRIENDINSQUARE_ACK",
        "CS_PLAYKEY",
    ];

    private static readonly string[] IdleRecords = ["CC_NONE"];

    private static readonly string Game = CodeOf("Game"),
        Service = CodeOf("Service");

    private static readonly HashSet<string> MadeByGame = MadeBy(typeof(GameAssembly)),
        MadeByService = MadeBy(typeof(LocalService));

    [Fact]
    public void Every_web_request_is_sent_and_handled()
    {
        var steps = StepTable.Rows.ToLookup(row => row.Call);
        AssertWired(
            CallTable.All.Select(call =>
                (
                    CallTable.NameOf(call),
                    Sent: Has(Game, $@"KQ_API\.{call}") || steps[call].Any(IsTaken),
                    Heard: CallRouter.Answered.Contains(call)
                )
            ),
            IdleCalls
        );
    }

    [Fact]
    public void Every_room_message_that_one_side_sends_is_received_by_the_other() =>
        AssertWired(
            KindsOf<CS_MESSAGE>()
                .Select(name =>
                {
                    var (asked, told) = (MadeByGame.Contains(name), MadeByService.Contains(name));
                    bool answered = Has(
                        Service,
                        $@"\(\s*RoomMember \w+,\s+{name}|Read\w*\(\s*new {name}|Receives\(\s*CS_PROTOCOL\.{name}"
                    );
                    return (
                        name,
                        Sent: asked || told,
                        Heard: (asked && answered) || (told && Has(Game, $@"OnCS_\w+\([^)]*\b{name}"))
                    );
                }),
            IdleMessages
        );

    [Fact]
    public void Every_record_between_clients_is_sent_and_received() =>
        AssertWired(
            KindsOf<CC_RECORD>()
                .Select(name =>
                    (
                        name,
                        Sent: MadeByGame.Contains(name) || MadeByService.Contains(name),
                        Heard: Has(Game, $@"(?<!new ){name}\s+(v[A-Z]\w*|=>)|is {name}")
                    )
                ),
            IdleRecords
        );

    private static void AssertWired(IEnumerable<(string Name, bool Sent, bool Heard)> all, string[] idle)
    {
        var faults = all.Where(one => idle.Contains(one.Name) ? one.Sent && one.Heard : !one.Sent || !one.Heard)
            .Select(one => $"{one.Name}: {(one.Sent ? "sent" : "never sent")}, {(one.Heard ? "heard" : "never heard")}")
            .ToList();
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    // Steps that were added to the original ones have no enum name, so the code refers to them by their handler.
    private static bool IsTaken(StepRow row) =>
        Has(
            Game,
            row.Step > KQ_AccountCtrl.STEP.Count
                ? $@"(StepOf|SendWithoutWaiting)\(\s*nameof\({row.Handler}\)"
                : $@"\b{row.Step}"
        );

    private static IEnumerable<string> KindsOf<T>() =>
        typeof(T)
            .Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(T)) && !type.IsAbstract)
            .Select(type => type.Name);

    /// <summary>
    /// Returns the names of all classes from other assemblies whose constructors the given type's assembly calls.
    /// </summary>
    private static HashSet<string> MadeBy(Type inAssembly)
    {
        using var file = new PEReader(File.OpenRead(inAssembly.Assembly.Location));
        var tables = file.GetMetadataReader();
        return
        [
            .. tables
                .MemberReferences.Select(tables.GetMemberReference)
                .Where(member =>
                    member.Parent.Kind == HandleKind.TypeReference && tables.GetString(member.Name) == ".ctor"
                )
                .Select(member => tables.GetString(tables.GetTypeReference((TypeReferenceHandle)member.Parent).Name)),
        ];
    }

    private static bool Has(string code, string pattern) => Regex.IsMatch(code, $@"(?:{pattern})(?!\w)");

    // Leaves out the files that define the steps, because they name every call, whether it is used or not.
    private static string CodeOf(string project) =>
        string.Concat(
            Directory
                .GetFiles(Path.Combine(Repository.Root, "src", project), "*.cs", SearchOption.AllDirectories)
                .Where(file => Path.GetFileName(file) is not ("StepTable.cs" or "KQ_AccountCtrl.STEP.cs"))
                .Select(File.ReadAllText)
        );
}
