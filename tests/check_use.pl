# What the game reads and places, found by looking for names in its code. A stat that a table gives and nothing reads is a
# promise to the player that isn't kept; one that is read and that no table gives, or a component that is in no template,
# is work that no player ever sees.
#
#     check_use.pl SOURCES ASSETS
use strict;
use warnings;
use File::Find;

my ($sources, $assets) = @ARGV;
my $faults = 0;

sub ReadText { open(my $file, '<', $_[0]) or die "$_[0]: $!"; local $/; return <$file> }
sub Files { my ($folder, $ending) = @_; my @found; find(sub { push @found, $File::Find::name if /$ending$/ }, $folder); return @found }
sub Fault { print "@_\n"; ++$faults }
sub SetOf { return map { $_ => 1 } @_ }

my @code = map { ReadText($_) } Files($sources, qr/\.(?:cpp|h)/);
my $code = join "\n", @code;
my $templates = join "\n", map { ReadText($_) } Files("$assets/templates", qr/\.xml/);

# ---- Stats

# Battles give these themselves: curses, shields, what heroes and the guild add.
my %ofBattles = SetOf(qw(114 133 212 218 219 220 221 529 532 1052 1054 1064 1065 1066 1067 1070 1601 1602 1603 1609 1610 1622
                         1623 1624 1625 1627 1628 1633 1634 3500));
# In stock: members of families whose others are given, and ideas for abilities to come.
my %inStock = SetOf(qw(102 108 110 111 112 113 115 135 517 655 656 657 658 659 660 1025 1034 1035 1038 1055 1056 1102 1103
                       1105 1106 1606 1611 3113 3192 3221));
# Given, and read elsewhere: by the service, or by an offer that is never drawn.
my %elsewhere = SetOf(qw(Guild_Point_Per Unit_Batch_Add));

my ($entries) = ReadText("$sources/rules/stats/stat_type.h") =~ /enum class StatType[^{]*\{(.*?)\}/s or die "no StatType\n";
$entries =~ s{//[^\n]*}{}g;
my ($next, %numbers) = (0);
for (split /,/, $entries) {
    next unless /(\w+)\s*(?:=\s*(\d+))?/;
    $next = $2 // $next;
    $numbers{$1} = $next++;
}
my %read = map { $numbers{$_} => 1 } grep { exists $numbers{$_} }
    map { /using enum StatType;/ ? /(\w+)/g : /\bStatType::(\w+)/g } @code;

my %given;
for my $table (Files("$assets/charts", qr/\.csv/)) {
    open(my $file, '<', $table) or die "$table: $!";
    my @columns = split /,/, <$file>;
    while (<$file>) {
        $given{$1} //= $table while /(?:^|[,\/"])(\d+)\|/g;
        my @cells = split /,/;
        for my $i (grep { $columns[$_] =~ /Stat(?:Type)?$/ } 0 .. $#columns) {
            $given{$cells[$i]} //= $table if ($cells[$i] // '') =~ /^[1-9]\d*$/;
        }
    }
}
for my $name (sort { $numbers{$a} <=> $numbers{$b} } keys %numbers) {
    my $number = $numbers{$name};
    next if $number == 0 || $elsewhere{$name};
    Fault("no code reads stat $number ($name) of $given{$number}") if $given{$number} && !$read{$number};
    Fault("no table gives stat $number ($name), which the code reads")
        if $read{$number} && !$given{$number} && !$ofBattles{$number} && !$inStock{$number};
}

# ---- Components

# Known to templates, and yet in none. Another class does the work, or there is none for it so far.
my %used = SetOf(qw(AlphaWithHero EfLayout EfSkill_Boss_B_11 EffectBaseOnOffNotify Gate GridLayoutAlign Kelmir_Parts
                    Kelmir_Tile Map_Phase Map_Wave Monster_Range Popup_Simple RouteWay SoundBtn TileMap Tower TowerManager
                    TrCustom UiHeroSkill Unit_10));
$used{$_} = 1 for $code =~ /(?:: public |AddTo<|(?<!Types::)Add<)(\w+)/g, $templates =~ /<(\w+)/g;
for my $list ($code =~ /Types::Add<([^>]+)>/g) {
    $used{$_} || Fault("neither a template nor code has a $_") for $list =~ /\w+/g;
}
exit($faults > 0);
