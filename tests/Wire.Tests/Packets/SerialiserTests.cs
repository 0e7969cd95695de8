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

    /// <summary>A request for all channels, for example, needs no details. Its header says what it is.</summary>
    [Fact]
    public void A_record_without_fields_has_no_body() => AssertWrittenAs(new CS_GAMEROOMLIST_REQ(), "");

    [Fact]
    public void A_list_is_written_after_the_name_of_its_element_type_and_its_length() =>
        AssertWrittenAs(
            new CC_TRIGGER { m_bDeleted = true, m_vCounts = [8, 9] },
            "01", // m_bDeleted
            TypeName("Int32"), // m_vCounts begins here.
            "02000000", // Its length
            "08000000 09000000" // Its elements
        );

    [Fact]
    public void An_empty_list_also_has_the_name_of_its_element_type() =>
        AssertWrittenAs(new CS_DEFENDLIST_REQ([]), TypeName("CS_DEFEND_REQ"), "00000000");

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
            // The outer list has one element. "List`1" is what .NET calls the type of a list.
            TypeName("List`1"),
            "01000000",
            // The inner list has one element, too: the number 1.
            TypeName("Single"),
            "01000000",
            "0000803F"
        );

    [Fact]
    public void A_record_in_a_record_is_written_after_its_size() =>
        AssertWrittenAs(
            new CC_CHAR_ACTION(new CC_ACTION { m_iSEED = 7 }),
            "0E00", // The size of the inner record, CC_ACTION: 14 bytes
            "00 00 0000000000000000 07000000", // The fields of the inner record. The last one is m_iSEED.
            "00000000", // m_iActionID of the outer record
            "0000000000000000" // m_lUnitID of the outer record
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

    /// <summary>Future records may need these types.</summary>
    [Fact]
    public void Types_that_no_record_of_the_game_uses_can_be_written_too() =>
        AssertWrittenAs(
            new RecordWithRareTypes
            {
                SignedByte = -2,
                Letter = 'A',
                Short = -3,
                UnsignedShort = 4,
                UnsignedInt = 5,
                UnsignedLong = 6,
                Date = new DateTime(ticks: 1, DateTimeKind.Utc),
                Bytes = [7, 8],
            },
            // Each line is one of these fields, in the same order.
            "FE",
            "4100",
            "FDFF",
            "0400",
            "05000000",
            "0600000000000000",
            "0100000000000040", // The highest bits say that the date is in UTC.
            "0200 0708" // The length of the array, and its bytes
        );

    [Fact]
    public void Every_record_is_the_same_after_writing_and_reading()
    {
        foreach (var type in RecordTypes)
        {
            // No field has its default value. Otherwise, nobody would notice if it was not read.
            object writtenRecord = CreateFilledRecord(type);
            object emptyRecord = Activator.CreateInstance(type)!;

            object readRecord = Packets.From(Packets.Of(writtenRecord).Bytes).Read(emptyRecord);

            Assert.Equal(Packets.BodyOf(writtenRecord), Packets.BodyOf(readRecord));
        }
    }

    /// <summary>Games with the same version must understand each other's messages.</summary>
    [Fact]
    public void The_format_of_the_messages_changes_only_together_with_the_version()
    {
        // The format contains the names and ids of all messages, and the type and order of their fields.
        var format = new StringBuilder();
        foreach (var type in RecordTypes)
        {
            object record = CreateFilledRecord(type);
            string? messageId = (record as CS_MESSAGE)?.Id.ToString("D");
            format.Append(type.Name).Append(messageId).Append(Packets.BodyOf(record));
        }

        string hash = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(format.ToString())))[..16];

        // If the hash has changed, increase the version and update both lines. If you have only added a message, the
        // version can stay, because older games ignore unknown messages.
        Assert.Equal(552, Constants.CS_VERSION);
        Assert.Equal("437EC2F9365E52DD", hash);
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

    /// <summary>Otherwise, the next field would begin in the middle of this one.</summary>
    [Fact]
    public void A_field_is_read_completely_even_if_its_record_claims_to_end_before()
    {
        // The inner record claims to have 2 bytes, but its value, 7, needs 4. The next field is 9.
        var record = Packets.WithBody("0200 07000000", "09000000").Read(new OuterRecord());

        Assert.Equal(7, record.Inner.Value);
        Assert.Equal(9, record.NextField);
    }

    [Fact]
    public void An_inner_record_that_claims_to_be_longer_than_the_message_ends_where_the_message_ends()
    {
        // The inner record claims to have 65,535 bytes, so the 9 of the next field seems to be a part of it.
        var packet = Packets.WithBody("FFFF 07000000", "09000000");

        var record = packet.Read(new OuterRecord());

        Assert.Equal(7, record.Inner.Value);
        // Nothing is left for the next field.
        Assert.Equal(OuterRecord.InitialValue, record.NextField);
        int endOfMessage = packet.GetSize();
        Assert.Equal(endOfMessage, packet.Offset);
    }

    [Fact]
    public void A_field_that_is_cut_off_at_the_end_of_the_message_keeps_its_initial_value()
    {
        // The value in the inner record needs 4 bytes, but the message ends after 2 of them.
        var packet = Packets.WithBody("0400 0700");

        var record = packet.Read(new OuterRecord());

        Assert.Equal(InnerRecord.InitialValue, record.Inner.Value);
        Assert.Equal(OuterRecord.InitialValue, record.NextField);
        // Nothing was read after the end of the message.
        Assert.InRange(packet.Offset, CPacket.m_wHeaderSize, packet.GetSize());
    }

    /// <summary>Nobody knows how long such elements are, and therefore where the next field begins.</summary>
    [Fact]
    public void Reading_ends_at_a_list_whose_elements_have_an_unexpected_type()
    {
        // A CC_SKILL has a list of levels, whose type is Int32, and then the id of the skill. Here, the list has one
        // element of another type, and the id is 9.
        var record = Packets.WithBody(TypeName("Int64"), "01000000 01000000", "09000000").Read(new CC_SKILL());

        Assert.Empty(record.m_vLevels);
        Assert.Equal(0, record.m_iSkillID);
    }

    [Fact]
    public void A_list_with_a_negative_length_is_empty()
    {
        // A CC_SKILL has a list of levels, and then the id of the skill. Here, the list has the length -1, and the id
        // is 9.
        var record = Packets.WithBody(TypeName("Int32"), "FFFFFFFF", "09000000").Read(new CC_SKILL());

        Assert.Empty(record.m_vLevels);
        Assert.Equal(9, record.m_iSkillID);
    }

    [Fact]
    public void A_list_that_claims_to_be_longer_than_the_message_keeps_its_complete_elements()
    {
        // A CC_SKILL begins with a list of levels. Here, the list claims to have two billion, but the message ends
        // within the third.
        const string TwoBillion = "FFFFFF7F";
        var record = Packets.WithBody(TypeName("Int32"), TwoBillion, "01000000 02000000 03").Read(new CC_SKILL());

        Assert.Equal([1, 2], record.m_vLevels);
        Assert.Equal(0, record.m_iSkillID);
    }

    [Theory]
    [InlineData("0000")]
    [InlineData("0F00")] // One byte shorter than a header.
    [InlineData("FF00")] // Longer than the rest of the message.
    public void Reading_a_list_of_packets_ends_at_a_packet_with_an_impossible_length(string lengthOfFirstPacket)
    {
        // The message claims to contain two billion packets, but the first one is already damaged.
        const string TwoBillion = "FFFFFF7F";
        string rest = new('0', 60);
        var message = Packets.WithBody(TypeName("CPacket"), TwoBillion, lengthOfFirstPacket, rest);

        var list = message.Read(new CS_OBJACTIONLIST());

        Assert.Empty(list.lstObjAction);
    }

    /// <summary>Durations are sent as milliseconds with a fraction. They are rounded as usual in .NET.</summary>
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

    /// <summary>
    /// In memory, true must be exactly 1. Otherwise, it would not be equal to other true values.
    /// </summary>
    [Fact]
    public void Every_byte_except_0_becomes_1_in_a_boolean_field()
    {
        // This message has only one field, a boolean.
        var vote = Packets.WithBody("02").Read(new CS_KICKVOTE_REQ());

        // A written record contains the boolean exactly as it is in memory.
        var expected = new CS_KICKVOTE_REQ { bAgree = true };
        Assert.Equal(Packets.BodyOf(expected), Packets.BodyOf(vote));
    }

    [Fact]
    public void Every_byte_except_0_in_a_list_of_booleans_becomes_1()
    {
        // This message begins with a list of booleans. Here, the list has two elements, 0 and 2.
        var record = Packets.WithBody(TypeName("Boolean"), "02000000", "00 02").Read(new CC_JOYCMD());

        // A written record contains the list exactly as it is in memory.
        var expected = new CC_JOYCMD { m_vCMDs = [false, true] };
        Assert.Equal(Packets.BodyOf(expected), Packets.BodyOf(record));
    }

    /// <summary>
    /// The target is the account that gets the record. The service reads it without knowing the record.
    /// </summary>
    [Fact]
    public void A_broadcast_contains_its_target_before_its_record()
    {
        var message = new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = 3 });
        message.SetTarget(77);

        byte[] bytes = message.ToPacket().Bytes.ToArray();

        byte[] expected = Packets.ParseHex(
            // The header
            "2300", // Length of the whole message: 35 bytes
            "0000000000000000", // Check value, which is set when the message is sent
            "0C00", // Id of CC_ARENAGIVEUP
            "0100", // Number of values before the record: one, the target
            "0D10", // Id of CS_BROADCASTING
            // The target
            "0B", // Its type: a long number
            "4D00000000000000", // Its value: 77
            // The record
            "0800", // Its size: 8 bytes
            "0300000000000000" // m_lUnitID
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
        short kindOfRecord = packet.GetSubData();
        var record = packet.Read(new CS_BROADCASTING(kindOfRecord)).sub;
        Assert.Equal(3, Assert.IsType<CC_ARENAGIVEUP>(record).m_lUnitID);
    }

    /// <summary>A newer version of the game may send other records. This version has ids up to 24.</summary>
    [Theory]
    [InlineData(14)] // This id is not used.
    [InlineData(25)]
    [InlineData(-1)]
    public void A_broadcast_with_an_unknown_kind_of_record_gets_an_empty_record(short recordId) =>
        Assert.IsType<CC_NONE>(new CS_BROADCASTING(recordId).sub);

    [Fact]
    public void Each_action_in_a_list_says_which_object_it_belongs_to()
    {
        var actionOfObject = new CS_OBJACTION(new CC_NONE());
        actionOfObject.SetObj(btObjType: 4, lObjID: 1L << 40, nSeq: -3);
        var actionWithoutObject = new CS_OBJACTION(new CC_NONE());

        var received = SendInList(actionOfObject, actionWithoutObject);

        CS_OBJACTION.GetObj(received[0], out byte type, out long id, out int sequence);
        Assert.Equal(4, type);
        Assert.Equal(1L << 40, id);
        Assert.Equal(-3, sequence);

        // Without an object, all values are 0.
        CS_OBJACTION.GetObj(received[1], out type, out id, out sequence);
        Assert.Equal(0, type);
        Assert.Equal(0, id);
        Assert.Equal(0, sequence);
    }

    [Fact]
    public void A_long_action_arrives_unchanged_in_a_list()
    {
        // The packet of the action has to grow several times for all these numbers.
        List<int> counts = [.. Enumerable.Range(0, 220)];
        var action = new CS_OBJACTION(new CC_TRIGGER { m_vCounts = counts });
        action.SetObj(btObjType: 4, lObjID: 5, nSeq: 6);

        var received = Assert.Single(SendInList(action));

        // The receiver first reads to which object the action belongs, and then the action itself.
        CS_OBJACTION.GetObj(received, out _, out _, out _);
        short kindOfRecord = received.GetSubData();
        var record = received.Read(new CS_OBJACTION(kindOfRecord)).sub;
        Assert.Equal(counts, Assert.IsType<CC_TRIGGER>(record).m_vCounts);
    }

    [Fact]
    public void A_message_that_is_too_long_to_be_sent_is_logged()
    {
        // The numbers alone need more bytes than the longest message can have.
        int tooMany = CPacket.MaxSize / sizeof(int) + 1;
        var message = new CS_GUILDMEMBERCON_REQ { iGuild = [.. new int[tooMany]] };

        Assert.Contains("CS_GUILDMEMBERCON_REQ", Assert.Single(SendAndReadLog(message)));
    }

    /// <summary>A letter can need three bytes, but what counts is how many bytes the text really needs.</summary>
    [Fact]
    public void A_long_text_that_fits_into_a_message_is_not_logged()
    {
        // A message can have 20,480 bytes. Each of these letters needs only one.
        var message = new CS_WHISPER_REQ { strText = new string('a', 19_000) };

        Assert.Empty(SendAndReadLog(message));
    }

    [Fact]
    public void A_list_with_an_action_that_is_too_long_to_be_sent_is_logged()
    {
        // The name alone is as long as a whole message may be.
        var tooLong = new CS_OBJACTION(new CC_CHAT { m_strNAME = new string('a', CPacket.MaxSize) });
        var list = new CS_OBJACTIONLIST { lstObjAction = [tooLong.Make()!] };

        Assert.Contains("CS_OBJACTIONLIST", Assert.Single(SendAndReadLog(list)));
    }

    /// <summary>A damaged message may contain wrong lengths, for example.</summary>
    [Fact]
    public void Damaged_messages_are_read_without_errors_and_never_past_their_end()
    {
        var random = new Random(4);
        foreach (var type in RecordTypes)
        {
            byte[] message = Packets.Of(CreateFilledRecord(type)).Bytes.ToArray();
            for (int round = 0; round < 400; round++)
            {
                byte[] damaged = ChangeSomeBytes(message, isCutShort: round % 2 == 1, random);
                var packet = Packets.From(damaged);

                // Read everything that a message can contain: first the receivers, and then the record.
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
        Assert.Equal(0, Garbage.BytesAllocatedBy(WriteAndRead));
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

    /// <summary>Returns the name of an element type as a message contains it: its length and its letters.</summary>
    private static string TypeName(string name) =>
        Convert.ToHexString([(byte)name.Length, 0, .. Encoding.ASCII.GetBytes(name)]);

    /// <summary>Sends actions together in one message, and returns the packets that arrive.</summary>
    private static List<CPacket> SendInList(params CS_OBJACTION[] actions)
    {
        var message = new CS_OBJACTIONLIST { lstObjAction = [.. actions.Select(action => action.Make()!)] };
        return Packets.From(message.ToPacket().Bytes).Read(new CS_OBJACTIONLIST()).lstObjAction;
    }

    /// <summary>Sends a message, and returns what is logged because the message is too long.</summary>
    private static List<string> SendAndReadLog(CS_MESSAGE message)
    {
        List<string> log = [];
        message.Send(new CSessionHost { OnOverflow = log.Add });
        return log;
    }

    private static TimeSpan ReadDuration(double milliseconds)
    {
        string duration = Convert.ToHexString(BitConverter.GetBytes(milliseconds));
        return Packets.WithBody("00", duration).Read(new CS_TERRITORY_ACK()).tStart;
    }

    /// <summary>Returns a copy of a message in which up to three bytes have changed.</summary>
    private static byte[] ChangeSomeBytes(byte[] message, bool isCutShort, Random random)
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
        public sbyte SignedByte;
        public char Letter;
        public short Short;
        public ushort UnsignedShort;
        public uint UnsignedInt;
        public ulong UnsignedLong;
        public DateTime Date;
        public byte[] Bytes = [];
    }
}
