namespace Orvane.Wire.Tests;

public sealed class DataFileTests : IDisposable
{
    // Created with other implementations of BZip2, PBKDF2 and AES, for the name "Config.quib".
    private const string ForeignFile =
        "RcV3fIT5+Kbk4WUAYX6iqQOA4eUMKsK9sBPcpk8AX4zA1M7GeFfPgtWZJ1XN3nAfhnqYxc5jjWa4MMy4Q+PGfupHaZUcrzfIBkZGJBkuY+FbK9"
        + "w1K7+NgNNMgnP0ICxkN4YNACNUUi26QZjVyRChrvAZdEn7MJSNvcTm5qFQiVc=";

    private const string ForeignDocument = """{"Language":"RW5nbGlzaA==","rows":["1234","1.5"]}""";

    private readonly string folder = Directory.CreateTempSubdirectory("orvane-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void A_file_from_another_program_opens_only_under_its_own_name()
    {
        byte[] bytes = Convert.FromBase64String(ForeignFile);
        Assert.Equal(
            ForeignDocument,
            KQ_JSONCtrl.LoadFromWWW(new Download("https://host/a/b/Config.quib", bytes)).ToString()
        );
        Assert.Throws<InvalidDataException>(() =>
            KQ_JSONCtrl.LoadFromWWW(new Download("https://host/Other.quib", bytes))
        );
    }

    [UnixFact("A file there is not replaced while it is open")]
    public void Saving_replaces_a_file_without_disturbing_programs_that_still_read_the_old_one()
    {
        string path = Path.Combine(folder, "Config.quib");
        File.WriteAllText(path, "old");
        using var stillOpen = new StreamReader(
            new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete)
        );

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        Assert.Equal("old", stillOpen.ReadToEnd());
        Assert.Equal(ForeignDocument, KQ_JSONCtrl.LoadFromFile(path).ToString());
        Assert.StartsWith("QlpoO", System.Text.Encoding.ASCII.GetString(Encryptor.DecryptToByte(path, "Config.quib")!));
        Assert.Equal([path], Directory.GetFiles(folder));
    }

    /// <summary>On Windows, a file cannot be replaced while it is open.</summary>
    [Fact]
    public async Task A_file_that_is_constantly_being_read_can_still_be_written()
    {
        string path = Path.Combine(folder, "running");
        AtomicFile.Write(path, [0]);
        using var ending = new CancellationTokenSource();
        var reading = Task.Run(() =>
        {
            while (!ending.IsCancellationRequested)
            {
                _ = Record.Exception(() => File.ReadAllBytes(path));
                Thread.Sleep(1);
            }
        });

        for (byte last = 1; last <= 100; last++)
            AtomicFile.Write(path, [last]);
        ending.Cancel();
        await reading;
        Assert.Equal([100], File.ReadAllBytes(path));
    }

    [Fact]
    public void Only_leftovers_of_old_unfinished_writes_are_deleted()
    {
        var now = DateTime.UtcNow;
        string Leave(string name, int minutesAgo)
        {
            string path = Path.Combine(folder, "Assets", name);
            AtomicFile.Write(path, []);
            File.SetLastWriteTimeUtc(path, now.AddMinutes(-minutesAgo));
            return path;
        }

        string[] kept = [Leave("notes.tmp", 9), Leave("sound", 9), Leave($"ui.{Guid.NewGuid():N}.tmp", 0)];
        Leave($"sound.{Guid.NewGuid():N}.tmp", 9);

        AtomicFile.RemoveLeftovers(folder, now.AddMinutes(-1));

        Assert.Equal(kept, Directory.GetFiles(Path.Combine(folder, "Assets")).Order());
    }

    [Theory]
    [InlineData("12", "040C000000")]
    [InlineData("2147483647", "04FFFFFF7F")]
    [InlineData("2147483648", "05000000000000E041")]
    [InlineData("1.5", "070000C03F")]
    [InlineData("0.123456789", "055F633937DD9ABF3F")]
    [InlineData("true", "0601")]
    [InlineData("True", "030454727565")]
    [InlineData("012", "0303303132")]
    [InlineData("1.0", "0303312E30")]
    [InlineData("1,5", "0303312C35")]
    [InlineData("", "0300")]
    public void A_value_uses_the_first_tag_that_restores_its_exact_text(string text, string bytes)
    {
        using var culture = new CommaCulture();
        Assert.Equal(bytes, Convert.ToHexString(TagForm.Write(JsonNode.Scalar(text))));
        Assert.Equal(text, TagForm.Read(Convert.FromHexString(bytes)).Text);
    }

    [Fact]
    public void Rows_with_the_same_columns_can_be_changed_independently()
    {
        var rows = TagForm.Read(
            TagForm.Write(JsonNode.Parse("""[{"a":1,"b":{"a":0}}, {"a":3,"b":4}, {"a":5,"b":6}, {"b":7,"a":8}]""")!)
        );
        rows[0]!["c"] = JsonNode.Scalar("x");
        rows[1]!["a"] = null;

        Assert.Equal(
            """[{"a":"1","b":{"a":"0"},"c":"x"},{"b":"4"},{"a":"5","b":"6"},{"b":"7","a":"8"}]""",
            rows.ToString()
        );
    }

    [Theory]
    [InlineData(1, 1, 1)]
    [InlineData(700, 1, 600)]
    [InlineData(1_200_000, 90, 3)]
    [InlineData(5_000, 3, 600)]
    public void Texts_of_every_kind_survive_compression_unchanged(int runs, int letters, int longestRun)
    {
        var random = new Random(2);
        var text = new System.Text.StringBuilder();
        for (int run = 0; run < runs; run++)
            text.Append((char)('!' + random.Next(letters)), random.Next(longestRun) + 1);

        // A text that repeats exactly is the hardest to sort, and is compressed in a different way.
        foreach (
            string sample in new[] { text.ToString(), string.Concat(Enumerable.Repeat("ab", Math.Min(runs, 20_000))) }
        )
        {
            Assert.Equal(sample, DataFile.Decode(DataFile.Encode(JsonNode.Scalar(sample), "x"), "x").Text);
        }
    }

    [Fact]
    public void Changing_a_loaded_document_does_not_affect_other_readers()
    {
        byte[] file = DataFile.Encode(JsonNode.Parse("""{"a":"1"}""")!, "x");
        DataFile.Decode(file, "x")["a"] = null;
        Assert.Equal("""{"a":"1"}""", DataFile.Decode(file, "x").ToString());
    }

    [Fact]
    public void A_long_text_has_a_length_of_two_bytes()
    {
        byte[] bytes = TagForm.Write(JsonNode.Scalar(new string('é', 100)));
        Assert.Equal([3, 0xC8, 1], bytes[..3]);
        Assert.Equal(new string('é', 100), TagForm.Read(bytes).Text);
    }

    [Theory]
    [InlineData("09", "Error deserializing JSON. Unknown tag: 9")]
    [InlineData("01FFFFFF7F", "cut off")]
    [InlineData("0305616263", "cut off")]
    [InlineData("03FFFFFFFF0F", "cut off")]
    public void A_damaged_document_says_what_is_wrong(string bytes, string message) =>
        Assert.Contains(
            message,
            Assert.Throws<InvalidDataException>(() => TagForm.Read(Convert.FromHexString(bytes))).Message
        );

    [Fact]
    public void A_damaged_file_gives_the_same_document_or_an_InvalidDataException()
    {
        var random = new Random(5);
        byte[] packed = Convert.FromBase64String(
            System.Text.Encoding.ASCII.GetString(
                Encryptor.DecryptByteToByte(Convert.FromBase64String(ForeignFile), "Config.quib")
            )
        );
        for (int round = 0; round < 300; round++)
        {
            byte[] damaged = round % 3 == 0 ? packed[..random.Next(packed.Length)] : [.. packed];
            if (round % 3 != 0)
                damaged[random.Next(damaged.Length)] ^= (byte)random.Next(1, 256);
            byte[] file = Encryptor.EncryptByteToByte(
                System.Text.Encoding.ASCII.GetBytes(Convert.ToBase64String(damaged)),
                "x"
            );
            var failure = Record.Exception(() => Assert.Equal(ForeignDocument, DataFile.Decode(file, "x").ToString()));
            Assert.True(failure is null or InvalidDataException, $"Round {round}: {failure}");
        }
    }

    [Theory]
    [InlineData("")]
    [InlineData("/")]
    [InlineData("/Assets")]
    [InlineData("/../escaped")]
    [InlineData("/Assets/../..")]
    [InlineData("-sibling/file")]
    public void Unpacking_writes_only_files_strictly_inside_the_data_folder(string tail)
    {
        string data = Path.Combine(folder, "data");
        Encryptor.Compress([1], data + "/Assets/kept", true, data);

        Assert.Throws<IOException>(() =>
            Encryptor.Compress(File.ReadAllBytes(data + "/Assets/kept"), data + tail, false, data)
        );

        Assert.Equal(
            [Path.Combine(data, "Assets", "kept")],
            Directory.GetFiles(folder, "*", SearchOption.AllDirectories)
        );
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2_500_000)]
    public void Compressed_bytes_are_restored_and_a_truncated_stream_keeps_the_old_file(int size)
    {
        var bytes = new byte[size];
        new Random(1).NextBytes(bytes);
        string packed = folder + "/packed",
            target = folder + "/deep/target";
        Encryptor.Compress(bytes, packed, true, folder);
        Encryptor.Compress(packed, target, false, folder);

        byte[] whole = File.ReadAllBytes(packed);
        foreach (int length in new[] { 0, whole.Length / 2, whole.Length - 1 })
            Assert.Throws<InvalidDataException>(() => Encryptor.Compress(whole[..length], target, false, folder));
        Assert.True(bytes.AsSpan().SequenceEqual(File.ReadAllBytes(target)));
        Assert.Single(Directory.GetFiles(folder + "/deep"));
    }

    private sealed record Download(string? a_strURL, byte[]? a_vBytes) : IDownload
    {
        public JsonNode? GetJSON() => null;
    }
}
