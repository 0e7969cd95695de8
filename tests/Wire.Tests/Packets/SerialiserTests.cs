using System.Collections;
using System.Security.Cryptography;
using System.Text;

namespace Orvane.Wire.Tests;

public class SerialiserTests
{
    private const string Int32Name = "0500 496E743332";

    private static readonly Type[] RecordTypes =
    [
        .. typeof(CS_MESSAGE)
            .Assembly.GetTypes()
            .Where(type =>
                type
                    is {
                        Namespace: nameof(P6NetCommon),
                        IsClass: true,
                        IsAbstract: false,
                        Name: ['C', 'S' or 'C', '_', ..]
                    }
            )
            .Where(type => !type.IsSubclassOf(typeof(CS_WRAPPER)))
            .OrderBy(type => type.Name, StringComparer.Ordinal),
    ];

    public static TheoryData<object, string> Bodies =>
        new()
        {
            {
                new CS_WHISPER_REQ { lTarget = 5, strText = "abc" },
                "0500000000000000 0300 616263"
            },
            {
                new CS_ADVERTISEMENT_ACK { strAD = null! },
                "0000"
            },
            { new CS_GAMEROOMLIST_REQ(), "" },
            {
                new CC_TRIGGER { m_bDeleted = true, m_vCounts = [1, 2] },
                $"01 {Int32Name} 02000000 01000000 02000000"
            },
            {
                new CC_CHAR_ACTION(new CC_ACTION { m_iSEED = 7 }),
                "0E00 00 00 0000000000000000 07000000 00000000 0000000000000000"
            },
            { new CS_DEFENDLIST_REQ([]), "0D00 43535F444546454E445F524551 00000000" },
            {
                new CS_TERRITORY_ACK { tStart = TimeSpan.FromHours(1) },
                "00 0000000040774B41 0000000000000000 00 00000000"
            },
            {
                new Lists
                {
                    Rates =
                    [
                        [1f],
                    ],
                },
                "0600 4C6973746031 01000000 0600 53696E676C65 01000000 0000803F"
            },
            { new Rare(), "FE 4100 FDFF 0400 05000000 0600000000000000 0100000000000040 0200 0708" },
        };

    [Theory]
    [MemberData(nameof(Bodies), DisableDiscoveryEnumeration = true)]
    public void Fields_are_written_in_order_in_their_own_encodings(object record, string body) =>
        Assert.Equal(body.Replace(" ", ""), Packets.BodyOf(record));

    [Fact]
    public void Every_record_survives_serialisation_and_its_wire_format_is_unchanged()
    {
        var all = new StringBuilder();
        foreach (var type in RecordTypes)
        {
            int seed = 0;
            object record = Filled(type, ref seed),
                blank = Activator.CreateInstance(type)!;
            Assert.Equal(Packets.BodyOf(record), Packets.BodyOf(Packets.From(Packets.Of(record).Bytes).Read(blank)));
            all.Append(type.Name).Append((record as CS_MESSAGE)?.Id.ToString("D")).Append(Packets.BodyOf(record));
        }

        // Renaming a class or moving a field changes the wire format, so update this hash only together with the
        // protocol version. Only a new message needs no new version, because old programs ignore unknown messages.
        Assert.Equal(
            (552, "DE283D9DC51C9AF5"),
            (Constants.CS_VERSION, Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(all.ToString())))[..16])
        );
    }

    [Theory]
    [InlineData("0600 07000000 FFFF 09000000", 7, 9)]
    [InlineData("0000 09000000", -1, 9)]
    [InlineData("0200 07000000 09000000", 7, 9)]
    [InlineData("FFFF 07000000 09000000", 7, -1)]
    [InlineData("0400 0700", -1, -1)]
    public void A_nested_record_is_read_by_its_size_and_never_past_the_message(string body, int inner, int after)
    {
        var packet = Packets.WithBody(body);
        var outer = packet.Read(new Outer());
        Assert.Equal((inner, after), (outer.Inner.Value, outer.After));
        Assert.InRange(packet.Offset, CPacket.m_wHeaderSize, packet.GetSize());
    }

    [Theory]
    [InlineData("0500 496E743634 01000000 01000000 09000000", new int[0], 0)]
    [InlineData($"{Int32Name} FFFFFFFF 09000000", new int[0], 9)]
    [InlineData($"{Int32Name} FFFFFF7F 01000000 02000000 03", new[] { 1, 2 }, 0)]
    public void An_invalid_list_ends_the_record_and_keeps_the_values_read_so_far(string body, int[] levels, int skill)
    {
        var read = Packets.WithBody(body).Read(new CC_SKILL());
        Assert.Equal(levels, read.m_vLevels);
        Assert.Equal(skill, read.m_iSkillID);
    }

    [Theory]
    [InlineData("0000")]
    [InlineData("0F00")]
    [InlineData("FF00")]
    public void An_inner_packet_shorter_than_a_header_or_longer_than_the_rest_fails(string length) =>
        Assert.Empty(
            Packets
                .WithBody($"0700 435061636B6574 FFFFFF7F {length} {new string('0', 60)}")
                .Read(new CS_OBJACTIONLIST())
                .lstObjAction
        );

    [Theory]
    [InlineData(1.5, 2)]
    [InlineData(2.5, 2)]
    [InlineData(3.5, 4)]
    [InlineData(double.NaN, 0)]
    [InlineData(1e300, 0)]
    public void Durations_are_rounded_to_milliseconds_with_halves_to_even(double sent, long read) =>
        Assert.Equal(
            TimeSpan.FromMilliseconds(read),
            Packets
                .WithBody("00" + Convert.ToHexString(BitConverter.GetBytes(sent)))
                .Read(new CS_TERRITORY_ACK())
                .tStart
        );

    [Fact]
    public void Any_nonzero_byte_is_read_as_true()
    {
        Assert.Equal("01", Packets.BodyOf(Packets.WithBody("02").Read(new CS_KICKVOTE_REQ())));
        var stick = Packets.WithBody("0700 426F6F6C65616E 02000000 00 02").Read(new CC_JOYCMD());
        Assert.StartsWith("0700426F6F6C65616E020000000001", Packets.BodyOf(stick));
    }

    [Fact]
    public void A_broadcast_carries_its_target_ahead_of_its_body()
    {
        var message = new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = 3 });
        message.SetTarget(77);
        var packet = Packets.From(message.ToPacket().Bytes);

        Assert.Equal(
            "2300 0000000000000000 0C00 01 00 0D10 0B 4D00000000000000 0800 0300000000000000".Replace(" ", ""),
            Convert.ToHexString(packet.Bytes)
        );
        Assert.Equal(77, CS_BROADCASTING.GetTarget(packet));
        Assert.Equal(
            3,
            Assert.IsType<CC_ARENAGIVEUP>(packet.Read(new CS_BROADCASTING(packet.GetSubData())).sub).m_lUnitID
        );
        Assert.All(new short[] { 14, 25, -1 }, id => Assert.IsType<CC_NONE>(new CS_BROADCASTING(id).sub));
    }

    [Fact]
    public void Object_actions_are_sent_unchanged_inside_a_list()
    {
        var action = new CS_OBJACTION(new CC_TRIGGER { m_vCounts = [.. Enumerable.Range(0, 220)] });
        action.SetObj(4, 1L << 40, -3);
        var list = new CS_OBJACTIONLIST { lstObjAction = [action.Make()!, new CS_OBJACTION(new CC_NONE()).Make()!] };

        var inner = Packets.From(list.ToPacket().Bytes).Read(new CS_OBJACTIONLIST()).lstObjAction;

        CS_OBJACTION.GetObj(inner[0], out byte kind, out long id, out int sequence);
        Assert.Equal((4, 1L << 40, -3), (kind, id, sequence));
        Assert.Equal(
            Enumerable.Range(0, 220),
            ((CC_TRIGGER)inner[0].Read(new CS_OBJACTION(inner[0].GetSubData())).sub).m_vCounts
        );
        CS_OBJACTION.GetObj(inner[1], out kind, out id, out sequence);
        Assert.Equal((0, 0L, 0), (kind, id, sequence));
    }

    [Fact]
    public void A_message_with_a_value_that_does_not_fit_is_dropped_with_a_log_line()
    {
        List<string> lines = [];
        var host = new CSessionHost { OnOverflow = lines.Add };
        var action = new CS_OBJACTION(new CC_CHAT { m_strNAME = new string('a', 20479) });

        new CS_WHISPER_REQ { strText = new string('a', 19000) }.Send(host);
        new CS_GUILDMEMBERCON_REQ { iGuild = [.. new int[6000]] }.Send(host);
        new CS_OBJACTIONLIST { lstObjAction = [action.Make()!] }.Send(host);

        Assert.Collection(
            lines,
            line => Assert.Contains("CS_GUILDMEMBERCON_REQ", line),
            line => Assert.Contains("CS_OBJACTIONLIST", line)
        );
    }

    [Fact]
    public void Damaged_messages_of_every_kind_are_read_without_errors_or_reading_past_their_end()
    {
        var random = new Random(4);
        foreach (var type in RecordTypes)
        {
            int seed = 0;
            byte[] whole = Packets.Of(Filled(type, ref seed)).Bytes.ToArray();
            for (int round = 0; round < 400; round++)
            {
                byte[] bytes = whole[..(round % 2 == 0 ? whole.Length : random.Next(16, whole.Length + 1))];
                for (int hits = random.Next(4); hits > 0; hits--)
                {
                    bytes[random.Next(10, bytes.Length)] = random.GetItems<byte>(
                        [0, 1, 16, 0x7F, 0xFF, (byte)random.Next(256)],
                        1
                    )[0];
                }
                var packet = Packets.From(bytes);
                packet.ReadPreData();
                packet.Read(Activator.CreateInstance(type)!);
                Assert.InRange(packet.Offset, CPacket.m_wHeaderSize, bytes.Length);
            }
        }
    }

    [Fact]
    public void Reading_and_writing_an_existing_record_allocates_nothing()
    {
        var sent = new CC_JOYCMD { m_vCMDs = [true, false, true, false, false, false, true], m_lUnitID = 9 };
        var (packet, received) = (new CPacket(1), new CC_JOYCMD());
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

    /// <summary>
    /// Returns an object in which every field differs from its default value and, as far as its type allows, from the
    /// other fields.
    /// </summary>
    private static object Filled(Type type, ref int seed)
    {
        int number = 1 + (seed++ % 250);
        if (type == typeof(CPacket))
            return new CS_LEAVE_REQ { nGroupID = number }.ToPacket();
        if (type == typeof(TimeSpan))
            return TimeSpan.FromMilliseconds(number);
        if (type.IsEnum)
            return Enum.ToObject(type, number);
        if (type.IsPrimitive || type == typeof(string))
            return Convert.ChangeType(number, type);

        object made = Activator.CreateInstance(type)!;
        for (int i = 0; i < 2 && made is IList list; i++)
            list.Add(Filled(type.GenericTypeArguments[0], ref seed));
        foreach (var field in type.GetFields().OrderBy(field => field.Name, StringComparer.Ordinal))
            field.SetValue(made, Filled(field.FieldType, ref seed));
        return made;
    }

    public class Inner
    {
        public int Value = -1;
    }

    public class Outer
    {
        public Inner Inner = new();
        public int After = -1;
    }

    public class Lists
    {
        public List<List<float>> Rates = [];
    }

    public class Rare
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
