using System.Collections;
using System.Security.Cryptography;
using System.Text;

namespace Orvane.Wire.Tests;

/// <summary>
/// Tests how records are written to packets and read from them. The bytes are given in hexadecimal, with one text for
/// each field. Numbers begin with their lowest byte, so 0500 is 5.
/// </summary>
public class SerialiserTests
{
    // A list begins with the name of its element type, which has a length of two bytes before it.
    private const string Int32Name = "0500 496E743332";

    private static readonly Type[] RecordTypes = FindRecordTypes();

    [Fact]
    public void A_text_is_written_after_its_length() =>
        AssertWrittenAs(
            new CS_WHISPER_REQ { lTarget = 5, strText = "abc" },
            "0500000000000000", // lTarget. A number begins with its lowest byte.
            "0300 616263" // strText: the length, 3, and the letters a, b and c.
        );

    /// <summary>Of an empty text, only its length is written, 0.</summary>
    [Fact]
    public void A_text_that_is_null_is_written_like_an_empty_one() =>
        AssertWrittenAs(new CS_ADVERTISEMENT_ACK { strAD = null! }, "0000");

    /// <summary>Some messages say everything with their id.</summary>
    [Fact]
    public void A_record_without_fields_has_no_body() => AssertWrittenAs(new CS_GAMEROOMLIST_REQ(), "");

    [Fact]
    public void A_list_is_written_after_the_name_of_its_element_type_and_its_length()
    {
        AssertWrittenAs(
            new CC_TRIGGER { m_bDeleted = true, m_vCounts = [1, 2] },
            "01", // m_bDeleted
            $"{Int32Name} 02000000 01000000 02000000" // m_vCounts: the type, the length, 2, and both numbers.
        );

        // An empty list has the name of its element type, too. Here it is CS_DEFEND_REQ.
        AssertWrittenAs(new CS_DEFENDLIST_REQ([]), "0D00 43535F444546454E445F524551 00000000");
    }

    [Fact]
    public void A_list_in_a_list_is_written_like_any_other_element() =>
        AssertWrittenAs(
            new RecordWithNestedLists
            {
                Rates =
                [
                    [1f],
                ],
            },
            "0600 4C6973746031 01000000", // One list. Its type name is "List`1".
            "0600 53696E676C65 01000000 0000803F" // In it, one number. Its type name is "Single".
        );

    [Fact]
    public void A_record_in_a_record_is_written_after_its_size() =>
        AssertWrittenAs(
            new CC_CHAR_ACTION(new CC_ACTION { m_iSEED = 7 }),
            "0E00", // Size of m_vAction: 14 bytes
            "00 00 0000000000000000 07000000", // Fields of m_vAction
            "00000000", // m_iActionID
            "0000000000000000" // m_lUnitID
        );

    [Fact]
    public void A_duration_is_written_as_milliseconds_with_a_fraction() =>
        AssertWrittenAs(
            new CS_TERRITORY_ACK { tStart = TimeSpan.FromHours(1) },
            "00", // btBattle
            "0000000040774B41", // tStart: 3,600,000 as a double
            "0000000000000000", // tEnd
            "00", // btTheEnd
            "00000000" // iGenSecond
        );

    [Fact]
    public void Types_that_no_record_of_the_game_uses_can_be_written_too() =>
        AssertWrittenAs(
            new RecordWithRareTypes(),
            "FE", // sbyte
            "4100", // char
            "FDFF", // short
            "0400", // ushort
            "05000000", // uint
            "0600000000000000", // ulong
            "0100000000000040", // DateTime. The highest bits say that it is in UTC.
            "0200 0708" // byte[]
        );

    [Fact]
    public void Every_record_is_the_same_after_writing_and_reading()
    {
        foreach (var type in RecordTypes)
        {
            // Each field of the first record has a value that it does not have in an empty one.
            object record = CreateFilledRecord(type);
            object emptyRecord = Activator.CreateInstance(type)!;

            object readRecord = Packets.From(Packets.Of(record).Bytes).Read(emptyRecord);

            Assert.Equal(Packets.BodyOf(record), Packets.BodyOf(readRecord));
        }
    }

    /// <summary>
    /// Fails if a class is renamed or a field is added, moved or removed, because programs of different versions would
    /// then misread each other's messages. In this case, increase the version and replace the hash. A new message needs
    /// no new version, because old programs ignore unknown messages.
    /// </summary>
    [Fact]
    public void The_format_of_the_messages_changes_only_together_with_the_version()
    {
        var format = new StringBuilder();
        foreach (var type in RecordTypes)
        {
            object record = CreateFilledRecord(type);
            string? messageId = (record as CS_MESSAGE)?.Id.ToString("D");
            format.Append(type.Name).Append(messageId).Append(Packets.BodyOf(record));
        }

        string hash = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(format.ToString())))[..16];
        Assert.Equal(552, Constants.CS_VERSION);
        Assert.Equal("DE283D9DC51C9AF5", hash);
    }

    /// <summary>A newer version of the game may send more fields.</summary>
    [Fact]
    public void Unknown_fields_at_the_end_of_an_inner_record_are_skipped()
    {
        // The inner record has 6 bytes: its value, 7, and two unknown ones. The next field is 9.
        var record = Packets.WithBody("0600 07000000 FFFF", "09000000").Read(new OuterRecord());

        Assert.Equal(7, record.Inner.Value);
        Assert.Equal(9, record.NextField);
    }

    /// <summary>A sender can leave out an inner record in this way.</summary>
    [Fact]
    public void An_inner_record_of_size_0_keeps_its_values()
    {
        // The inner record has a size of 0 bytes, and the next field is 9.
        var record = Packets.WithBody("0000", "09000000").Read(new OuterRecord());

        Assert.Equal(InnerRecord.InitialValue, record.Inner.Value);
        Assert.Equal(9, record.NextField);
    }

    [Fact]
    public void A_field_is_read_completely_even_if_the_inner_record_claims_to_be_shorter()
    {
        // The inner record claims to have 2 bytes, but its value, 7, needs 4. The next field is 9.
        var record = Packets.WithBody("0200 07000000", "09000000").Read(new OuterRecord());

        Assert.Equal(7, record.Inner.Value);
        Assert.Equal(9, record.NextField);
    }

    [Fact]
    public void An_inner_record_that_claims_to_be_longer_than_the_message_ends_with_the_message()
    {
        // The inner record claims to have 65,535 bytes, so the next field seems to be a part of it.
        var packet = Packets.WithBody("FFFF 07000000", "09000000");

        var record = packet.Read(new OuterRecord());

        Assert.Equal(7, record.Inner.Value);
        Assert.Equal(OuterRecord.InitialValue, record.NextField);
        Assert.Equal(packet.GetSize(), packet.Offset);
    }

    [Fact]
    public void A_field_of_which_the_message_contains_only_a_part_keeps_its_value()
    {
        // The inner record claims to have 4 bytes, but the message ends after 2 of them.
        var packet = Packets.WithBody("0400 0700");

        var record = packet.Read(new OuterRecord());

        Assert.Equal(InnerRecord.InitialValue, record.Inner.Value);
        Assert.Equal(OuterRecord.InitialValue, record.NextField);
        Assert.InRange(packet.Offset, CPacket.m_wHeaderSize, packet.GetSize());
    }

    [Fact]
    public void Reading_ends_at_a_list_whose_elements_have_another_type()
    {
        // The record is a list of the type Int32, and then the id of a skill. This list has another type, so the id, 9,
        // is not read either.
        const string Int64Name = "0500 496E743634";

        var record = Packets.WithBody($"{Int64Name} 01000000 01000000", "09000000").Read(new CC_SKILL());

        Assert.Empty(record.m_vLevels);
        Assert.Equal(0, record.m_iSkillID);
    }

    [Fact]
    public void A_list_with_a_negative_length_is_empty()
    {
        // The record is a list of whole numbers, and then the id of a skill. A list begins with the name of its type,
        // here Int32. Its length, FFFFFFFF, is -1. The id is 9.
        var record = Packets.WithBody($"{Int32Name} FFFFFFFF", "09000000").Read(new CC_SKILL());

        Assert.Empty(record.m_vLevels);
        Assert.Equal(9, record.m_iSkillID);
    }

    [Fact]
    public void A_list_that_claims_to_be_longer_than_the_message_keeps_its_complete_elements()
    {
        // The record is a list of whole numbers, and then the id of a skill. A list begins with the name of its type,
        // here Int32. The list claims to have two billion numbers, but the message ends within the third.
        var record = Packets.WithBody($"{Int32Name} FFFFFF7F 01000000 02000000 03").Read(new CC_SKILL());

        Assert.Equal([1, 2], record.m_vLevels);
        Assert.Equal(0, record.m_iSkillID);
    }

    [Theory]
    [InlineData("0000")]
    [InlineData("0F00")] // One byte shorter than a header.
    [InlineData("FF00")] // Longer than the rest of the message.
    public void A_packet_in_a_list_is_ignored_if_it_has_an_impossible_length(string length)
    {
        // The message is a list of packets. It begins with the name of their type, CPacket, and their number.
        const string PacketTypeName = "0700 435061636B6574";
        const string HugeCount = "FFFFFF7F";
        string rest = new('0', 60);

        var list = Packets.WithBody(PacketTypeName, HugeCount, length, rest).Read(new CS_OBJACTIONLIST());

        Assert.Empty(list.lstObjAction);
    }

    /// <summary>Durations are sent as milliseconds with a fraction.</summary>
    [Theory]
    [InlineData(1.5, 2)]
    [InlineData(2.5, 2)]
    [InlineData(3.5, 4)]
    public void A_duration_is_rounded_to_whole_milliseconds_and_halves_to_the_even_number(double sent, long expected) =>
        Assert.Equal(TimeSpan.FromMilliseconds(expected), ReadDuration(sent));

    /// <summary>A damaged message can contain a duration that is no number, or longer than any time.</summary>
    [Theory]
    [InlineData(double.NaN)]
    [InlineData(1e300)]
    public void An_impossible_duration_is_read_as_0(double sent) => Assert.Equal(TimeSpan.Zero, ReadDuration(sent));

    [Fact]
    public void Every_byte_except_0_is_read_as_true()
    {
        // A list begins with the name of its type, here Boolean.
        const string BooleanName = "0700 426F6F6C65616E";

        // Both messages contain a boolean that was sent as 2: the first as a field, and the second in a list.
        var vote = Packets.WithBody("02").Read(new CS_KICKVOTE_REQ());
        var stick = Packets.WithBody($"{BooleanName} 02000000 00 02").Read(new CC_JOYCMD());

        // In memory, true must be exactly 1. Otherwise, it would not be equal to other true values.
        Assert.StartsWith("01", Packets.BodyOf(vote));
        Assert.StartsWith($"{BooleanName} 02000000 00 01".Replace(" ", ""), Packets.BodyOf(stick));
    }

    [Fact]
    public void A_broadcast_contains_its_target_before_its_record()
    {
        var message = new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = 3 });
        message.SetTarget(77);

        byte[] bytes = message.ToPacket().Bytes.ToArray();

        byte[] expected = Packets.ParseHex(
            "2300", // Length of the message
            "0000000000000000", // Check value, which is set when the message is sent
            "0C00", // Id of CC_ARENAGIVEUP
            "01 00", // One routing value
            "0D10", // Id of CS_BROADCASTING
            "0B 4D00000000000000", // The routing value: a long number, 77
            "0800 0300000000000000" // Size of the record, and m_lUnitID
        );
        Assert.Equal(expected, bytes);
    }

    [Fact]
    public void The_receiver_of_a_broadcast_gets_its_target_and_its_record()
    {
        var message = new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = 3 });
        message.SetTarget(77);

        // Receive the bytes that were sent.
        var packet = Packets.From(message.ToPacket().Bytes);

        Assert.Equal(77, CS_BROADCASTING.GetTarget(packet));
        // The packet also says which kind of record it contains.
        var record = packet.Read(new CS_BROADCASTING(packet.GetSubData())).sub;
        Assert.Equal(3, Assert.IsType<CC_ARENAGIVEUP>(record).m_lUnitID);
    }

    [Theory]
    [InlineData(14)] // This id has no record.
    [InlineData(25)] // The highest id is 24.
    [InlineData(-1)]
    public void A_broadcast_with_an_unknown_record_is_read_as_an_empty_one(short recordId) =>
        Assert.IsType<CC_NONE>(new CS_BROADCASTING(recordId).sub);

    [Fact]
    public void Object_actions_are_sent_unchanged_inside_a_list()
    {
        // An action says which object it belongs to, with these three values.
        const byte Kind = 4;
        const long Id = 1L << 40;
        const int Sequence = -3;

        // The packet of the first action has to grow several times for all counts.
        List<int> counts = [.. Enumerable.Range(0, 220)];
        var trigger = new CS_OBJACTION(new CC_TRIGGER { m_vCounts = counts });
        trigger.SetObj(Kind, Id, Sequence);
        var actionWithoutObject = new CS_OBJACTION(new CC_NONE());
        var sentList = new CS_OBJACTIONLIST { lstObjAction = [trigger.Make()!, actionWithoutObject.Make()!] };

        var receivedList = Packets.From(sentList.ToPacket().Bytes).Read(new CS_OBJACTIONLIST());

        var firstAction = receivedList.lstObjAction[0];
        CS_OBJACTION.GetObj(firstAction, out byte kind, out long id, out int sequence);
        Assert.Equal(Kind, kind);
        Assert.Equal(Id, id);
        Assert.Equal(Sequence, sequence);
        var record = firstAction.Read(new CS_OBJACTION(firstAction.GetSubData())).sub;
        Assert.Equal(counts, Assert.IsType<CC_TRIGGER>(record).m_vCounts);

        // The second action belongs to no object.
        CS_OBJACTION.GetObj(receivedList.lstObjAction[1], out kind, out id, out sequence);
        Assert.Equal(0, kind);
        Assert.Equal(0, id);
        Assert.Equal(0, sequence);
    }

    [Fact]
    public void A_message_that_is_too_long_to_be_sent_is_logged()
    {
        // The host calls this method if a message is too long.
        List<string> log = [];
        var host = new CSessionHost { OnOverflow = log.Add };

        // This one is just short enough.
        new CS_WHISPER_REQ { strText = new string('a', 19_000) }.Send(host);
        Assert.Empty(log);

        // Each of these numbers needs four bytes, and a message has at most 20,480.
        new CS_GUILDMEMBERCON_REQ { iGuild = [.. new int[6000]] }.Send(host);
        Assert.Contains("CS_GUILDMEMBERCON_REQ", Assert.Single(log));
    }

    [Fact]
    public void A_list_with_an_action_that_is_too_long_to_be_sent_is_logged()
    {
        // The host calls this method if a message is too long.
        List<string> log = [];
        var host = new CSessionHost { OnOverflow = log.Add };
        // The text alone is nearly as long as a message may be.
        var tooLong = new CS_OBJACTION(new CC_CHAT { m_strNAME = new string('a', CPacket.MaxSize - 1) });

        new CS_OBJACTIONLIST { lstObjAction = [tooLong.Make()!] }.Send(host);

        Assert.Contains("CS_OBJACTIONLIST", Assert.Single(log));
    }

    [Fact]
    public void Damaged_messages_are_read_without_errors_and_never_past_their_end()
    {
        var random = new Random(4);
        foreach (var type in RecordTypes)
        {
            byte[] message = Packets.Of(CreateFilledRecord(type)).Bytes.ToArray();
            for (int round = 0; round < 400; round++)
            {
                // Every second message is also cut short.
                byte[] damaged = Damage(message, isCutShort: round % 2 == 1, random);
                var packet = Packets.From(damaged);

                packet.ReadPreData();
                packet.Read(Activator.CreateInstance(type)!);

                Assert.InRange(packet.Offset, CPacket.m_wHeaderSize, damaged.Length);
            }
        }
    }

    /// <summary>Otherwise, garbage collection would interrupt the game from time to time.</summary>
    [Fact]
    public void Writing_and_reading_existing_records_allocates_no_memory()
    {
        var sent = new CC_JOYCMD { m_vCMDs = [true, false, true, false, false, false, true], m_lUnitID = 9 };
        var received = new CC_JOYCMD();
        var packet = new CPacket(1);

        // The first time, the code for this record is compiled.
        WriteAndRead();
        Assert.Equal(0, Garbage.Of(WriteAndRead));
        Assert.Equal(sent.m_vCMDs, received.m_vCMDs);

        void WriteAndRead()
        {
            packet.Clear();
            packet.Write(sent);
            packet.SetSize();
            packet.Rewind(CPacket.m_wHeaderSize);
            received.m_vCMDs.Clear();
            packet.Read(received);
        }
    }

    /// <summary>Returns all messages and relayed records, sorted by name.</summary>
    private static Type[] FindRecordTypes()
    {
        var types = typeof(CS_MESSAGE).Assembly.GetTypes().Where(type => type.Namespace == nameof(P6NetCommon));
        return
        [
            .. types
                .Where(type => type is { IsClass: true, IsAbstract: false })
                .Where(type => type.Name.StartsWith("CS_") || type.Name.StartsWith("CC_"))
                .Where(type => !type.IsSubclassOf(typeof(CS_WRAPPER)))
                .OrderBy(type => type.Name, StringComparer.Ordinal),
        ];
    }

    private static void AssertWrittenAs(object record, params string[] fields) =>
        Assert.Equal(Convert.ToHexString(Packets.ParseHex(fields)), Packets.BodyOf(record));

    private static TimeSpan ReadDuration(double milliseconds)
    {
        string duration = Convert.ToHexString(BitConverter.GetBytes(milliseconds));
        return Packets.WithBody("00", duration).Read(new CS_TERRITORY_ACK()).tStart;
    }

    /// <summary>Returns a copy of a message in which up to three bytes have changed.</summary>
    private static byte[] Damage(byte[] message, bool isCutShort, Random random)
    {
        const int FirstByteAfterCheckValue = 10;

        int length = isCutShort ? random.Next(CPacket.m_wHeaderSize, message.Length + 1) : message.Length;
        byte[] damaged = message[..length];
        int changedBytes = random.Next(4);
        for (int i = 0; i < changedBytes; i++)
        {
            // These values are the most likely ones to cause errors in lengths and counts.
            byte[] values = [0, 1, 16, 0x7F, 0xFF, (byte)random.Next(256)];
            damaged[random.Next(FirstByteAfterCheckValue, length)] = values[random.Next(values.Length)];
        }

        return damaged;
    }

    /// <summary>
    /// Returns a record in which every field differs from its default value and, as far as its type allows, from the
    /// other fields.
    /// </summary>
    private static object CreateFilledRecord(Type type)
    {
        int fieldCount = 0;
        return CreateValue(type);

        object CreateValue(Type type)
        {
            int number = 1 + fieldCount % 250;
            fieldCount++;
            if (type == typeof(CPacket))
                return new CS_LEAVE_REQ { nGroupID = number }.ToPacket();
            if (type == typeof(TimeSpan))
                return TimeSpan.FromMilliseconds(number);
            if (type.IsEnum)
                return Enum.ToObject(type, number);
            if (type.IsPrimitive || type == typeof(string))
                return Convert.ChangeType(number, type);

            object value = Activator.CreateInstance(type)!;
            if (value is IList list)
            {
                list.Add(CreateValue(type.GenericTypeArguments[0]));
                list.Add(CreateValue(type.GenericTypeArguments[0]));
            }

            foreach (var field in type.GetFields().OrderBy(field => field.Name, StringComparer.Ordinal))
                field.SetValue(value, CreateValue(field.FieldType));
            return value;
        }
    }

    public class InnerRecord
    {
        public const int InitialValue = -1;

        public int Value = InitialValue;
    }

    public class OuterRecord
    {
        public const int InitialValue = -2;

        public InnerRecord Inner = new();
        public int NextField = InitialValue;
    }

    public class RecordWithNestedLists
    {
        public List<List<float>> Rates = [];
    }

    public class RecordWithRareTypes
    {
        public sbyte A = -2;
        public char B = 'A';
        public short C = -3;
        public ushort D = 4;
        public uint E = 5;
        public ulong F = 6;
        public DateTime G = new(1, DateTimeKind.Utc);
        public byte[] H = [7, 8];
    }
}
