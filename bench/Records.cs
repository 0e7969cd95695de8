using System.Buffers;
using MemoryPack;
using P6NetCommon;
using P6NetLib;

namespace Orvane.Bench;

/// <summary>
/// Writing a record to a packet and reading it again. For comparison, the same data is written and read with
/// MemoryPack, whose code is generated when the program is built.
/// </summary>
public sealed partial class Records : Topic
{
    /// <summary>Measures a short record of numbers, one with lists, and one with texts.</summary>
    public override void Run()
    {
        List<bool> keys = [true, false, false, true, false, false, false];
        Compare("stick command", new CC_JOYCMD { m_vCMDs = keys, m_lUnitID = 7 }, new Stick { Keys = keys, Unit = 7 });
        Compare(
            "hit",
            new CS_DEFEND_REQ { m_vDT = [1, 2], m_vDV = [120, 30] },
            new Hit { Kinds = [1, 2], Values = [120, 30] }
        );

        const string Line = "Anyone up for the raid tonight?";
        Compare(
            "chat line",
            new CC_CHAT { m_strNAME = "Maren", m_strMSG = Line },
            new Chat { Name = "Maren", Text = Line }
        );
    }

    /// <summary>Measures both serialisers, and prints how much longer ours takes.</summary>
    private static void Compare<TOurs, TPeer>(string what, TOurs ours, TPeer peer)
        where TOurs : class, new()
    {
        var packet = new CPacket(1);
        double ownMilliseconds = Measure(
            $"{what}: write and read",
            () =>
            {
                packet.Clear();
                packet.Write(ours);
                packet.SetSize();
                packet.Rewind(CPacket.m_wHeaderSize);
                packet.Read(new TOurs());
            },
            callsPerRound: 20000
        );

        var buffer = new ArrayBufferWriter<byte>(512);
        double peerMilliseconds = Measure(
            $"{what}: the same with MemoryPack",
            () =>
            {
                buffer.ResetWrittenCount();
                MemoryPackSerializer.Serialize(buffer, peer);
                MemoryPackSerializer.Deserialize<TPeer>(buffer.WrittenSpan);
            },
            callsPerRound: 20000
        );
        Report($"{what}: ratio (at most 1.5)", $"{ownMilliseconds / peerMilliseconds, 12:F2}");
    }

    /// <summary>The data of <see cref="CC_JOYCMD"/>.</summary>
    [MemoryPackable]
    public sealed partial class Stick
    {
        public List<bool>? Keys;
        public int LocalDirection,
            MoveDirection;
        public float CentreDirection,
            CameraDirection,
            X,
            Y,
            Z;
        public byte CentreType,
            UnitType,
            CameraType;
        public long Centre,
            Unit;
    }

    /// <summary>The data of <see cref="CS_DEFEND_REQ"/>.</summary>
    [MemoryPackable]
    public sealed partial class Hit
    {
        public byte Action,
            AttackerType;
        public long Attacker;
        public byte TargetType;
        public long Target;
        public int Damage;
        public byte Team;
        public List<int>? Kinds,
            Values;
        public float Rate;
    }

    /// <summary>The data of <see cref="CC_CHAT"/>.</summary>
    [MemoryPackable]
    public sealed partial class Chat
    {
        public int Type,
            Group;
        public long Unit;
        public int ShowType,
            ShowKind;
        public string? Name,
            Text;
    }
}
