namespace Orvane.Wire.Tests;

/// <summary>
/// Tests the files in which the game stores its data and settings, and the patch files that it downloads.
/// </summary>
public sealed class DataFileTests : IDisposable
{
    // The first byte of a stored value says how the rest is written.
    private const byte Text = 3;
    private const byte Integer = 4;
    private const byte Double = 5;
    private const byte Boolean = 6;
    private const byte Float = 7;

    // Created with other implementations of BZip2, PBKDF2 and AES, for the name "Config.quib".
    private const string ForeignFile =
        "RcV3fIT5+Kbk4WUAYX6iqQOA4eUMKsK9sBPcpk8AX4zA1M7GeFfPgtWZJ1XN3nAfhnqYxc5jjWa4MMy4Q+PGfupHaZUcrzfIBkZGJBkuY+FbK9"
        + "w1K7+NgNNMgnP0ICxkN4YNACNUUi26QZjVyRChrvAZdEn7MJSNvcTm5qFQiVc=";

    private const string ForeignDocument = """{"Language":"RW5nbGlzaA==","rows":["1234","1.5"]}""";

    private readonly string folder = Directory.CreateTempSubdirectory("orvane-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    /// <summary>Data files have standard formats, so it must not matter which software has written them.</summary>
    [Fact]
    public void A_file_from_other_software_can_be_read()
    {
        // Other software has encrypted the document. To decrypt it, the game needs the original name of the file.
        var download = new Download("https://host/a/b/Config.quib", Convert.FromBase64String(ForeignFile));

        Assert.Equal(ForeignDocument, KQ_JSONCtrl.LoadFromWWW(download).ToString());
    }

    [Fact]
    public void A_renamed_file_cannot_be_read()
    {
        // The file is valid, but its name was "Config.quib". The name is a part of the key with which it is encrypted.
        var download = new Download("https://host/Other.quib", Convert.FromBase64String(ForeignFile));

        Assert.Throws<InvalidDataException>(() => KQ_JSONCtrl.LoadFromWWW(download));
    }

    /// <summary>Other software, which may also read these files, expects this format.</summary>
    [Fact]
    public void A_saved_file_is_packed_with_BZip2_and_its_largest_block_size()
    {
        string path = Path.Combine(folder, "Config.quib");

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        // Everything that BZip2 has packed begins with "BZh" and the block size, from 1 to 9.
        byte[] packed = DecodeBase64(Encryptor.DecryptToByte(path, "Config.quib")!);
        Assert.StartsWith("BZh9", System.Text.Encoding.ASCII.GetString(packed));
    }

    [SkipOnWindowsFact("Windows does not replace a file while it is open")]
    public void Saving_replaces_a_file_while_another_program_still_reads_the_old_one()
    {
        string path = Path.Combine(folder, "Config.quib");
        File.WriteAllText(path, "old");
        using var openFile = new StreamReader(
            new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete)
        );

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        Assert.Equal("old", openFile.ReadToEnd());
        Assert.Equal(ForeignDocument, KQ_JSONCtrl.LoadFromFile(path).ToString());
    }

    /// <summary>The game first writes a temporary file, which then replaces the old one.</summary>
    [Fact]
    public void Saving_leaves_no_temporary_file()
    {
        string path = Path.Combine(folder, "Config.quib");
        File.WriteAllText(path, "old");

        KQ_JSONCtrl.SaveToFile(path, JsonNode.Parse(ForeignDocument)!);

        Assert.Equal([path], Directory.GetFiles(folder));
    }

    /// <summary>
    /// On Windows, a file can't be replaced while another program reads it. So the game has to try again.
    /// </summary>
    [Fact]
    public async Task A_file_that_is_constantly_being_read_can_still_be_written()
    {
        string path = Path.Combine(folder, "running");
        AtomicFile.Write(path, [0]);
        using var stopReading = new CancellationTokenSource();
        var otherProgram = Task.Run(() =>
        {
            while (!stopReading.IsCancellationRequested)
            {
                // Reading may fail while the file is being replaced. Only writing must always work.
                _ = Record.Exception(() => File.ReadAllBytes(path));
                Thread.Sleep(1);
            }
        });

        for (byte value = 1; value <= 100; value++)
            AtomicFile.Write(path, [value]);

        stopReading.Cancel();
        await otherProgram;
        Assert.Equal([100], File.ReadAllBytes(path));
    }

    [Fact]
    public void Only_old_temporary_files_of_the_game_are_removed()
    {
        var now = DateTime.UtcNow;
        string unfinishedWrite = CreateFile($"sound.{Guid.NewGuid():N}.tmp", minutesAgo: 9);
        string currentWrite = CreateFile($"ui.{Guid.NewGuid():N}.tmp", minutesAgo: 0);
        string fileOfAnotherProgram = CreateFile("notes.tmp", minutesAgo: 9);
        string finishedFile = CreateFile("sound", minutesAgo: 9);

        // A write that began more than a minute ago will never be finished.
        AtomicFile.RemoveLeftovers(folder, olderThanUtc: now.AddMinutes(-1));

        Assert.False(File.Exists(unfinishedWrite));
        Assert.True(File.Exists(currentWrite));
        Assert.True(File.Exists(fileOfAnotherProgram));
        Assert.True(File.Exists(finishedFile));

        string CreateFile(string name, int minutesAgo)
        {
            string path = Path.Combine(folder, "Assets", name);
            AtomicFile.Write(path, []);
            File.SetLastWriteTimeUtc(path, now.AddMinutes(-minutesAgo));
            return path;
        }
    }

    /// <summary>A stored value begins with its type.</summary>
    [Theory]
    [InlineData("12", Integer, 12)]
    [InlineData("2147483647", Integer, int.MaxValue)]
    [InlineData("2147483648", Double, 2147483648d)] // Too large for an integer.
    [InlineData("1.5", Float, 1.5f)]
    [InlineData("0.123456789", Double, 0.123456789d)] // Too many digits for a float.
    [InlineData("true", Boolean, true)]
    public void Numbers_and_booleans_are_stored_in_the_smallest_type_that_holds_them(
        string text,
        byte type,
        object value
    )
    {
        // The computer of the player has a decimal comma, which must change nothing.
        using var culture = new CommaCulture();

        byte[] stored = TagForm.Write(JsonNode.Scalar(text));

        Assert.Equal([type, .. BytesOf(value)], stored);
        Assert.Equal(text, TagForm.Read(stored).Text);
    }

    /// <summary>For example, "012" would come back as "12" if it were stored as a number.</summary>
    [Theory]
    [InlineData("012")]
    [InlineData("1.0")]
    [InlineData("1,5")]
    [InlineData("True")]
    [InlineData("")]
    public void A_value_that_would_come_back_in_another_spelling_is_stored_as_text(string value)
    {
        using var culture = new CommaCulture();

        byte[] stored = TagForm.Write(JsonNode.Scalar(value));

        // A text is stored as its type, its length and its letters.
        Assert.Equal([Text, (byte)value.Length, .. System.Text.Encoding.ASCII.GetBytes(value)], stored);
        Assert.Equal(value, TagForm.Read(stored).Text);
    }

    [Fact]
    public void A_text_of_more_than_127_bytes_is_stored_with_a_length_of_two_bytes()
    {
        // Each of the 100 letters needs two bytes, so the length is 200. In binary, that is 1_1001000.
        string text = new('é', 100);

        byte[] stored = TagForm.Write(JsonNode.Scalar(text));

        // Each byte holds seven of these bits, the lowest ones first. Its highest bit is 1 if another byte follows.
        Assert.Equal([Text, 0b1_1001000, 0b0_0000001], stored[..3]);
        Assert.Equal(text, TagForm.Read(stored).Text);
    }

    /// <summary>In memory, rows with the same columns share the list of their names.</summary>
    [Fact]
    public void Changing_the_columns_of_a_row_does_not_affect_other_rows()
    {
        const string Table = """[{"a":"1","b":"2"},{"a":"3","b":"4"},{"a":"5","b":"6"}]""";
        var rows = TagForm.Read(TagForm.Write(JsonNode.Parse(Table)!));

        // Add a column to the first row, and remove one from the second.
        rows[0]!["c"] = JsonNode.Scalar("new");
        rows[1]!["a"] = null;

        Assert.Equal("""{"a":"1","b":"2","c":"new"}""", rows[0]!.ToString());
        Assert.Equal("""{"b":"4"}""", rows[1]!.ToString());
        Assert.Equal("""{"a":"5","b":"6"}""", rows[2]!.ToString());
    }

    /// <summary>In memory, rows share the list of their columns, but only if it is exactly the same.</summary>
    [Theory]
    [InlineData("""[{"a":"1","b":"2"},{"b":"3","a":"4"}]""")] // The same columns in another order.
    [InlineData("""[{"a":"1","b":{"a":"2"}},{"a":"3","b":"4"}]""")] // A row in a row.
    public void Rows_that_cannot_share_their_columns_do_not_change_by_writing_and_reading(string table) =>
        Assert.Equal(table, TagForm.Read(TagForm.Write(JsonNode.Parse(table)!)).ToString());

    /// <summary>The bytes of the last file stay in memory, so that it can be read again quickly.</summary>
    [Fact]
    public void Changing_a_document_does_not_affect_the_next_one_that_is_read_from_the_same_file()
    {
        byte[] file = DataFile.Encode(JsonNode.Parse("""{"a":"1"}""")!, passPhrase: "x");

        DataFile.Decode(file, passPhrase: "x")["a"] = null;

        Assert.Equal("""{"a":"1"}""", DataFile.Decode(file, passPhrase: "x").ToString());
    }

    /// <summary>The text consists of runs, each of which repeats one letter.</summary>
    [Theory]
    [InlineData(1, 1, 1)] // A single letter.
    [InlineData(700, 1, 600)] // Always the same letter.
    [InlineData(5_000, 3, 600)] // Three letters, each of which is often repeated.
    [InlineData(1_200_000, 90, 3)] // Hardly any repetition, and too long for one block of 900,000 bytes.
    public void A_random_text_is_the_same_after_packing_and_unpacking(
        int runCount,
        int differentLetters,
        int longestRun
    )
    {
        var random = new Random(2);
        var text = new System.Text.StringBuilder();
        for (int run = 0; run < runCount; run++)
        {
            char letter = (char)('!' + random.Next(differentLetters));
            text.Append(letter, repeatCount: 1 + random.Next(longestRun));
        }

        AssertSameAfterPacking(text.ToString());
    }

    /// <summary>Packing sorts all parts of a text. For a text such as "ababab", it has to use a slower way.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(700)]
    [InlineData(5_000)]
    [InlineData(20_000)]
    public void A_text_that_repeats_exactly_is_the_same_after_packing_and_unpacking(int repetitions) =>
        AssertSameAfterPacking(string.Concat(Enumerable.Repeat("ab", repetitions)));

    /// <summary>A value begins with its type, such as 01 for an array or 03 for a text. Its length follows.</summary>
    [Theory]
    [InlineData("09", "Error deserializing JSON. Unknown tag: 9")] // There is no such type.
    [InlineData("01 FFFFFF7F", "cut off")] // An array with two billion elements, all of which are missing.
    [InlineData("03 05 616263", "cut off")] // A text of five letters, of which there are three.
    [InlineData("03 FFFFFFFF0F", "cut off")] // A text with a negative length.
    public void Reading_damaged_bytes_fails_with_the_reason(string bytes, string reason)
    {
        byte[] damaged = Convert.FromHexString(bytes.Replace(" ", ""));

        var failure = Assert.Throws<InvalidDataException>(() => TagForm.Read(damaged));

        Assert.Contains(reason, failure.Message);
    }

    /// <summary>The game handles an InvalidDataException, but any other error would stop it.</summary>
    [Fact]
    public void Reading_a_damaged_file_gives_the_right_document_or_an_InvalidDataException()
    {
        const string PassPhrase = "Config.quib";
        var random = new Random(5);
        byte[] packed = Decrypt(Convert.FromBase64String(ForeignFile), PassPhrase);

        for (int round = 0; round < 300; round++)
        {
            // Encrypt the bytes after the damage, so that decrypting works and only unpacking can fail.
            bool isCutOff = round % 3 == 0;
            byte[] damaged = isCutOff ? CutOff(packed, random) : ChangeOneByte(packed, random);
            byte[] file = Encrypt(damaged, PassPhrase);

            // Some bytes do not matter. If one of them has changed, the document must still be right.
            var failure = Record.Exception(() =>
                Assert.Equal(ForeignDocument, DataFile.Decode(file, PassPhrase).ToString())
            );
            Assert.True(failure is null or InvalidDataException, $"Round {round}: {failure}");
        }
    }

    /// <summary>The server says where a file belongs, but it must not replace other files of the player.</summary>
    [Theory]
    [InlineData("")] // The data folder itself.
    [InlineData("/")]
    [InlineData("/Assets")] // Another folder.
    [InlineData("/../escaped")]
    [InlineData("/Assets/../..")]
    [InlineData("-sibling/file")] // A folder beside it, whose name begins in the same way.
    public void A_downloaded_file_can_only_be_unpacked_to_a_file_inside_the_data_folder(string target)
    {
        string dataFolder = Path.Combine(folder, "data");
        string download = dataFolder + "/Assets/download";
        Pack([1], download, dataFolder);

        Assert.Throws<IOException>(() => Unpack(download, dataFolder + target, dataFolder));

        // The download is still the only file.
        string[] allFiles = Directory.GetFiles(folder, "*", SearchOption.AllDirectories);
        Assert.Equal([Path.GetFullPath(download)], allFiles);
    }

    [Theory]
    [InlineData(0)] // An empty file.
    [InlineData(2_500_000)] // More than is unpacked in one step.
    public void An_incomplete_download_is_refused_and_the_old_file_stays(int size)
    {
        var content = new byte[size];
        new Random(1).NextBytes(content);
        string download = folder + "/download";
        string target = folder + "/new folder/target";
        Pack(content, download, folder);
        Unpack(download, target, folder);

        // Download the same file again, but without its end.
        byte[] complete = File.ReadAllBytes(download);
        foreach (int length in new[] { 0, complete.Length / 2, complete.Length - 1 })
            Assert.Throws<InvalidDataException>(() => Unpack(complete[..length], target, folder));

        Assert.True(content.AsSpan().SequenceEqual(File.ReadAllBytes(target)));
        // There are no temporary files beside it.
        Assert.Single(Directory.GetFiles(folder + "/new folder"));
    }

    private static void Pack(byte[] content, string target, string dataFolder) =>
        Encryptor.Compress(content, target, bCompress: true, dataFolder);

    private static void Unpack(string download, string target, string dataFolder) =>
        Encryptor.Compress(download, target, bCompress: false, dataFolder);

    private static void Unpack(byte[] download, string target, string dataFolder) =>
        Encryptor.Compress(download, target, bCompress: false, dataFolder);

    /// <summary>Returns how a number or boolean is stored in memory.</summary>
    private static byte[] BytesOf(object value) =>
        value switch
        {
            int number => BitConverter.GetBytes(number),
            float number => BitConverter.GetBytes(number),
            double number => BitConverter.GetBytes(number),
            bool isTrue => BitConverter.GetBytes(isTrue),
            _ => throw new ArgumentException($"{value} is no number"),
        };

    private static void AssertSameAfterPacking(string text)
    {
        byte[] file = DataFile.Encode(JsonNode.Scalar(text), "x");
        Assert.Equal(text, DataFile.Decode(file, "x").Text);
    }

    private static byte[] CutOff(byte[] bytes, Random random) => bytes[..random.Next(bytes.Length)];

    private static byte[] ChangeOneByte(byte[] bytes, Random random)
    {
        byte[] damaged = [.. bytes];
        damaged[random.Next(damaged.Length)] ^= (byte)random.Next(1, 256);
        return damaged;
    }

    private static byte[] Decrypt(byte[] file, string passPhrase) =>
        DecodeBase64(Encryptor.DecryptByteToByte(file, passPhrase));

    private static byte[] Encrypt(byte[] packed, string passPhrase) =>
        Encryptor.EncryptByteToByte(System.Text.Encoding.ASCII.GetBytes(Convert.ToBase64String(packed)), passPhrase);

    private static byte[] DecodeBase64(byte[] letters) =>
        Convert.FromBase64String(System.Text.Encoding.ASCII.GetString(letters));

    private sealed record Download(string? a_strURL, byte[]? a_vBytes) : IDownload
    {
        public JsonNode? GetJSON() => null;
    }
}
