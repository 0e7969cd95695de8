using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that every call and message of the protocol is both sent and handled, or is listed as unused. The tests
/// search the source code and the built programs for its name.
/// </summary>
public sealed class ProtocolUsageTests
{
    private static readonly string[] UnusedCalls =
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

    private static readonly string[] UnusedMessages =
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

    private static readonly string[] UnusedRecords = ["CC_NONE"];

    private static readonly string GameCode = ReadCode("Game");
    private static readonly string ServiceCode = ReadCode("Service");

    private static readonly HashSet<string> CreatedByGame = FindCreatedTypes(typeof(GameAssembly));
    private static readonly HashSet<string> CreatedByService = FindCreatedTypes(typeof(LocalService));

    /// <summary>A call without an answer would fail, and one that is never sent would be useless.</summary>
    [Fact]
    public void Every_web_call_is_sent_by_the_game_and_answered_by_the_service()
    {
        var usages = CallTable.All.Select(call => new Usage(
            CallTable.NameOf(call),
            IsSent: IsSentByGame(call),
            IsHandled: CallRouter.Answered.Contains(call)
        ));

        AssertAllAreSentAndHandled(usages, except: UnusedCalls);
    }

    /// <summary>
    /// Some of these messages go from the game to the service, and others the other way round. If the receiver did not
    /// handle a message, it would have no effect.
    /// </summary>
    [Fact]
    public void Every_room_message_is_sent_by_one_side_and_handled_by_the_other()
    {
        var usages = GetNamesOfSubclasses<CS_MESSAGE>()
            .Select(message =>
            {
                bool isSentByGame = CreatedByGame.Contains(message);
                bool isSentByService = CreatedByService.Contains(message);
                bool isForService = isSentByGame && IsMessageHandledByService(message);
                bool isForGame = isSentByService && IsMessageHandledByGame(message);
                return new Usage(
                    message,
                    IsSent: isSentByGame || isSentByService,
                    IsHandled: isForService || isForGame
                );
            });

        AssertAllAreSentAndHandled(usages, except: UnusedMessages);
    }

    /// <summary>
    /// Games send each other these records through the room, and the service sends some itself. If games did not handle
    /// a record, it would have no effect.
    /// </summary>
    [Fact]
    public void Every_record_between_clients_is_sent_and_handled()
    {
        var usages = GetNamesOfSubclasses<CC_RECORD>()
            .Select(record => new Usage(
                record,
                IsSent: CreatedByGame.Contains(record) || CreatedByService.Contains(record),
                IsHandled: IsRecordHandledByGame(record)
            ));

        AssertAllAreSentAndHandled(usages, except: UnusedRecords);
    }

    /// <summary>
    /// Fails if something is never sent or never handled, and also if an exception is no longer necessary.
    /// </summary>
    private static void AssertAllAreSentAndHandled(IEnumerable<Usage> usages, string[] except)
    {
        var faults = usages.Where(usage => (usage.IsSent && usage.IsHandled) == except.Contains(usage.Name));
        Assert.Empty(faults);
    }

    /// <summary>
    /// True if the code of the game names the call, or uses a step of the account that sends it. Most calls are sent by
    /// such steps.
    /// </summary>
    private static bool IsSentByGame(KQ_API call) =>
        Contains(GameCode, $@"KQ_API\.{call}") || StepTable.Rows.Any(row => row.Call == call && IsStepUsed(row));

    /// <summary>True if the service has a method for the message, reads it, or lists its number.</summary>
    private static bool IsMessageHandledByService(string message) =>
        Contains(
            ServiceCode,
            $@"\(\s*RoomMember \w+,\s+{message}|Read\w*\(\s*new {message}|Receives\(\s*CS_PROTOCOL\.{message}"
        );

    private static bool IsMessageHandledByGame(string message) => Contains(GameCode, $@"OnCS_\w+\([^)]*\b{message}");

    /// <summary>True if the game has a method with the record as its parameter, or a condition for it.</summary>
    private static bool IsRecordHandledByGame(string record) =>
        Contains(GameCode, $@"(?<!new ){record}\s+(v[A-Z]\w*|=>)|is {record}");

    /// <summary>True if the game uses a step of the account, which sends the call of this step.</summary>
    private static bool IsStepUsed(StepRow row)
    {
        // Steps that were added to the original ones have no enum name, so the code refers to them by their handler.
        bool hasEnumName = row.Step <= KQ_AccountCtrl.STEP.Count;
        return hasEnumName
            ? Contains(GameCode, $@"\b{row.Step}")
            : Contains(GameCode, $@"(StepOf|SendWithoutWaiting)\(\s*nameof\({row.Handler}\)");
    }

    /// <summary>Returns the names of all classes that derive from the type.</summary>
    private static IEnumerable<string> GetNamesOfSubclasses<T>() =>
        typeof(T)
            .Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(T)) && !type.IsAbstract)
            .Select(type => type.Name);

    /// <summary>
    /// Returns the names of all classes from other assemblies whose constructors the given type's assembly calls.
    /// </summary>
    private static HashSet<string> FindCreatedTypes(Type inAssembly)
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

    /// <summary>True if the code has a match of the pattern that ends with a whole word.</summary>
    private static bool Contains(string code, string pattern) => Regex.IsMatch(code, $@"(?:{pattern})(?!\w)");

    /// <summary>
    /// Returns the source code of a project, without the files that define the steps. These name every call, whether it
    /// is used or not.
    /// </summary>
    private static string ReadCode(string project) =>
        string.Concat(
            Directory
                .GetFiles(Path.Combine(Repository.Root, "src", project), "*.cs", SearchOption.AllDirectories)
                .Where(file => Path.GetFileName(file) is not ("StepTable.cs" or "KQ_AccountCtrl.STEP.cs"))
                .Select(File.ReadAllText)
        );

    private sealed record Usage(string Name, bool IsSent, bool IsHandled);
}
