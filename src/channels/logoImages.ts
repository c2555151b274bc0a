// Made by scripts/makeChannelLogos.mjs.

import type { ImageSourcePropType } from 'react-native'
import _50s_movie_vault from '../assets/channel-logos/50s-movie-vault.webp'
import _50s_movies from '../assets/channel-logos/50s-movies.webp'
import _50s_throwback_tv from '../assets/channel-logos/50s-throwback-tv.webp'
import _50s_tv from '../assets/channel-logos/50s-tv.webp'
import _60s_movie_vault from '../assets/channel-logos/60s-movie-vault.webp'
import _60s_movies from '../assets/channel-logos/60s-movies.webp'
import _60s_throwback_tv from '../assets/channel-logos/60s-throwback-tv.webp'
import _60s_tv from '../assets/channel-logos/60s-tv.webp'
import _70s_movie_vault from '../assets/channel-logos/70s-movie-vault.webp'
import _70s_movies from '../assets/channel-logos/70s-movies.webp'
import _70s_throwback_tv from '../assets/channel-logos/70s-throwback-tv.webp'
import _70s_tv from '../assets/channel-logos/70s-tv.webp'
import _80s_movie_vault from '../assets/channel-logos/80s-movie-vault.webp'
import _80s_movies from '../assets/channel-logos/80s-movies.webp'
import _80s_throwback_tv from '../assets/channel-logos/80s-throwback-tv.webp'
import _80s_tv from '../assets/channel-logos/80s-tv.webp'
import _90s_movie_vault from '../assets/channel-logos/90s-movie-vault.webp'
import _90s_movies from '../assets/channel-logos/90s-movies.webp'
import _90s_throwback_tv from '../assets/channel-logos/90s-throwback-tv.webp'
import _90s_tv from '../assets/channel-logos/90s-tv.webp'
import _2000s_movie_vault from '../assets/channel-logos/2000s-movie-vault.webp'
import _2000s_movies from '../assets/channel-logos/2000s-movies.webp'
import _2000s_throwback_tv from '../assets/channel-logos/2000s-throwback-tv.webp'
import _2000s_tv from '../assets/channel-logos/2000s-tv.webp'
import _2010s_movie_vault from '../assets/channel-logos/2010s-movie-vault.webp'
import _2010s_movies from '../assets/channel-logos/2010s-movies.webp'
import _2010s_throwback_tv from '../assets/channel-logos/2010s-throwback-tv.webp'
import _2010s_tv from '../assets/channel-logos/2010s-tv.webp'
import _2020s_movie_vault from '../assets/channel-logos/2020s-movie-vault.webp'
import _2020s_movies from '../assets/channel-logos/2020s-movies.webp'
import _2020s_throwback_tv from '../assets/channel-logos/2020s-throwback-tv.webp'
import _2020s_tv from '../assets/channel-logos/2020s-tv.webp'
import _animated_network from '../assets/channel-logos/animated-network.webp'
import _arcane_tv from '../assets/channel-logos/arcane-tv.webp'
import _auld_lang_screen from '../assets/channel-logos/auld-lang-screen.webp'
import _backlot_cinema from '../assets/channel-logos/backlot-cinema.webp'
import _beyond_network from '../assets/channel-logos/beyond-network.webp'
import _binge_boulevard from '../assets/channel-logos/binge-boulevard.webp'
import _blast_network from '../assets/channel-logos/blast-network.webp'
import _blaze_network from '../assets/channel-logos/blaze-network.webp'
import _blossom_network from '../assets/channel-logos/blossom-network.webp'
import _bunny_trail_movies from '../assets/channel-logos/bunny-trail-movies.webp'
import _candy_corn_cinema from '../assets/channel-logos/candy-corn-cinema.webp'
import _cartoon from '../assets/channel-logos/cartoon.webp'
import _case_files_network from '../assets/channel-logos/case-files-network.webp'
import _cel from '../assets/channel-logos/cel.webp'
import _charm from '../assets/channel-logos/charm.webp'
import _chiller_tv from '../assets/channel-logos/chiller-tv.webp'
import _chuckle_tv from '../assets/channel-logos/chuckle-tv.webp'
import _cipher_tv from '../assets/channel-logos/cipher-tv.webp'
import _classic_cinema from '../assets/channel-logos/classic-cinema.webp'
import _clover_channel from '../assets/channel-logos/clover-channel.webp'
import _combat_tv from '../assets/channel-logos/combat-tv.webp'
import _combat_zone from '../assets/channel-logos/combat-zone.webp'
import _countdown_cinema from '../assets/channel-logos/countdown-cinema.webp'
import _crown from '../assets/channel-logos/crown.webp'
import _cupid_cinema from '../assets/channel-logos/cupid-cinema.webp'
import _curated_collection_mark_01 from '../assets/channel-logos/curated-collection-mark-01.webp'
import _curated_collection_mark_02 from '../assets/channel-logos/curated-collection-mark-02.webp'
import _curated_collection_mark_03 from '../assets/channel-logos/curated-collection-mark-03.webp'
import _curated_collection_mark_04 from '../assets/channel-logos/curated-collection-mark-04.webp'
import _curated_collection_mark_05 from '../assets/channel-logos/curated-collection-mark-05.webp'
import _curated_collection_mark_06 from '../assets/channel-logos/curated-collection-mark-06.webp'
import _curated_collection_mark_07 from '../assets/channel-logos/curated-collection-mark-07.webp'
import _curated_collection_mark_08 from '../assets/channel-logos/curated-collection-mark-08.webp'
import _curated_collection_mark_09 from '../assets/channel-logos/curated-collection-mark-09.webp'
import _curated_collection_mark_10 from '../assets/channel-logos/curated-collection-mark-10.webp'
import _discover_channel from '../assets/channel-logos/discover-channel.webp'
import _drama_central from '../assets/channel-logos/drama-central.webp'
import _dread from '../assets/channel-logos/dread.webp'
import _easter_parade from '../assets/channel-logos/easter-parade.webp'
import _edge_network from '../assets/channel-logos/edge-network.webp'
import _edge_tv from '../assets/channel-logos/edge-tv.webp'
import _egg_hunt_cinema from '../assets/channel-logos/egg-hunt-cinema.webp'
import _episode_one from '../assets/channel-logos/episode-one.webp'
import _family_channel from '../assets/channel-logos/family-channel.webp'
import _family_feast_flicks from '../assets/channel-logos/family-feast-flicks.webp'
import _family_hour from '../assets/channel-logos/family-hour.webp'
import _firecracker_films from '../assets/channel-logos/firecracker-films.webp'
import _freedom_flicks from '../assets/channel-logos/freedom-flicks.webp'
import _fresh_start_flicks from '../assets/channel-logos/fresh-start-flicks.webp'
import _fright_network from '../assets/channel-logos/fright-network.webp'
import _frontier_channel from '../assets/channel-logos/frontier-channel.webp'
import _frontier_tv from '../assets/channel-logos/frontier-tv.webp'
import _frontline from '../assets/channel-logos/frontline.webp'
import _frontline_network from '../assets/channel-logos/frontline-network.webp'
import _funny_tv from '../assets/channel-logos/funny-tv.webp'
import _gather_network from '../assets/channel-logos/gather-network.webp'
import _grip_tv from '../assets/channel-logos/grip-tv.webp'
import _harvest_cinema from '../assets/channel-logos/harvest-cinema.webp'
import _haunt_hub from '../assets/channel-logos/haunt-hub.webp'
import _hearth_tv from '../assets/channel-logos/hearth-tv.webp'
import _hearts_channel from '../assets/channel-logos/hearts-channel.webp'
import _heartstrings_tv from '../assets/channel-logos/heartstrings-tv.webp'
import _home_network from '../assets/channel-logos/home-network.webp'
import _inkwell_tv from '../assets/channel-logos/inkwell-tv.webp'
import _insight_tv from '../assets/channel-logos/insight-tv.webp'
import _jester from '../assets/channel-logos/jester.webp'
import _junior_tv from '../assets/channel-logos/junior-tv.webp'
import _kidz_channel from '../assets/channel-logos/kidz-channel.webp'
import _laugh_central from '../assets/channel-logos/laugh-central.webp'
import _legacy_tv from '../assets/channel-logos/legacy-tv.webp'
import _lens from '../assets/channel-logos/lens.webp'
import _lovebird_lounge from '../assets/channel-logos/lovebird-lounge.webp'
import _lucky_reel from '../assets/channel-logos/lucky-reel.webp'
import _mesa_network from '../assets/channel-logos/mesa-network.webp'
import _mistletoe_movies from '../assets/channel-logos/mistletoe-movies.webp'
import _movie_collection_mark_01 from '../assets/channel-logos/movie-collection-mark-01.webp'
import _movie_collection_mark_02 from '../assets/channel-logos/movie-collection-mark-02.webp'
import _movie_collection_mark_03 from '../assets/channel-logos/movie-collection-mark-03.webp'
import _movie_collection_mark_04 from '../assets/channel-logos/movie-collection-mark-04.webp'
import _movie_collection_mark_05 from '../assets/channel-logos/movie-collection-mark-05.webp'
import _movie_collection_mark_06 from '../assets/channel-logos/movie-collection-mark-06.webp'
import _movie_collection_mark_07 from '../assets/channel-logos/movie-collection-mark-07.webp'
import _movie_collection_mark_08 from '../assets/channel-logos/movie-collection-mark-08.webp'
import _movie_collection_mark_09 from '../assets/channel-logos/movie-collection-mark-09.webp'
import _movie_collection_mark_10 from '../assets/channel-logos/movie-collection-mark-10.webp'
import _movie_collection_mark_11 from '../assets/channel-logos/movie-collection-mark-11.webp'
import _movie_collection_mark_12 from '../assets/channel-logos/movie-collection-mark-12.webp'
import _movie_collection_mark_13 from '../assets/channel-logos/movie-collection-mark-13.webp'
import _movie_collection_mark_14 from '../assets/channel-logos/movie-collection-mark-14.webp'
import _movie_collection_mark_15 from '../assets/channel-logos/movie-collection-mark-15.webp'
import _movie_collection_mark_16 from '../assets/channel-logos/movie-collection-mark-16.webp'
import _movie_collection_mark_17 from '../assets/channel-logos/movie-collection-mark-17.webp'
import _movie_collection_mark_18 from '../assets/channel-logos/movie-collection-mark-18.webp'
import _movie_collection_mark_19 from '../assets/channel-logos/movie-collection-mark-19.webp'
import _movie_collection_mark_20 from '../assets/channel-logos/movie-collection-mark-20.webp'
import _mythos_channel from '../assets/channel-logos/mythos-channel.webp'
import _mythos_network from '../assets/channel-logos/mythos-network.webp'
import _nebula from '../assets/channel-logos/nebula.webp'
import _nocturnal_tv from '../assets/channel-logos/nocturnal-tv.webp'
import _north_pole_network from '../assets/channel-logos/north-pole-network.webp'
import _nova_channel from '../assets/channel-logos/nova-channel.webp'
import _opus_network from '../assets/channel-logos/opus-network.webp'
import _orbit_tv from '../assets/channel-logos/orbit-tv.webp'
import _pastel_picture_house from '../assets/channel-logos/pastel-picture-house.webp'
import _pebble from '../assets/channel-logos/pebble.webp'
import _playhouse_network from '../assets/channel-logos/playhouse-network.webp'
import _prairie_network from '../assets/channel-logos/prairie-network.webp'
import _prestige_tv from '../assets/channel-logos/prestige-tv.webp'
import _prime_episodes from '../assets/channel-logos/prime-episodes.webp'
import _pumpkin_prime from '../assets/channel-logos/pumpkin-prime.webp'
import _quantum_network from '../assets/channel-logos/quantum-network.webp'
import _quasar_network from '../assets/channel-logos/quasar-network.webp'
import _range from '../assets/channel-logos/range.webp'
import _realm from '../assets/channel-logos/realm.webp'
import _realm_tv from '../assets/channel-logos/realm-tv.webp'
import _roots from '../assets/channel-logos/roots.webp'
import _roses_network from '../assets/channel-logos/roses-network.webp'
import _saturday_matinee from '../assets/channel-logos/saturday-matinee.webp'
import _scream_channel from '../assets/channel-logos/scream-channel.webp'
import _secret_garden_tv from '../assets/channel-logos/secret-garden-tv.webp'
import _serial_spotlight from '../assets/channel-logos/serial-spotlight.webp'
import _shamrock_screen from '../assets/channel-logos/shamrock-screen.webp'
import _silver_screen from '../assets/channel-logos/silver-screen.webp'
import _sitcom_classics from '../assets/channel-logos/sitcom-classics.webp'
import _spotlight_tv from '../assets/channel-logos/spotlight-tv.webp'
import _springtime_screen from '../assets/channel-logos/springtime-screen.webp'
import _stars_and_reels from '../assets/channel-logos/stars-and-reels.webp'
import _stellar_tv from '../assets/channel-logos/stellar-tv.webp'
import _strike_tv from '../assets/channel-logos/strike-tv.webp'
import _summit_channel from '../assets/channel-logos/summit-channel.webp'
import _surge_tv from '../assets/channel-logos/surge-tv.webp'
import _suspense_channel from '../assets/channel-logos/suspense-channel.webp'
import _swoon_tv from '../assets/channel-logos/swoon-tv.webp'
import _tactical_network from '../assets/channel-logos/tactical-network.webp'
import _television_vault from '../assets/channel-logos/television-vault.webp'
import _tension from '../assets/channel-logos/tension.webp'
import _tension_network from '../assets/channel-logos/tension-network.webp'
import _the_lens from '../assets/channel-logos/the-lens.webp'
import _the_precinct from '../assets/channel-logos/the-precinct.webp'
import _the_story_network from '../assets/channel-logos/the-story-network.webp'
import _the_yard from '../assets/channel-logos/the-yard.webp'
import _together_tv from '../assets/channel-logos/together-tv.webp'
import _toon from '../assets/channel-logos/toon.webp'
import _toon_central from '../assets/channel-logos/toon-central.webp'
import _toon_jr from '../assets/channel-logos/toon-jr.webp'
import _treehouse_network from '../assets/channel-logos/treehouse-network.webp'
import _true_crime_tv from '../assets/channel-logos/true-crime-tv.webp'
import _turkey_time_tv from '../assets/channel-logos/turkey-time-tv.webp'
import _tv_collection_mark_01 from '../assets/channel-logos/tv-collection-mark-01.webp'
import _tv_collection_mark_02 from '../assets/channel-logos/tv-collection-mark-02.webp'
import _tv_collection_mark_03 from '../assets/channel-logos/tv-collection-mark-03.webp'
import _tv_collection_mark_04 from '../assets/channel-logos/tv-collection-mark-04.webp'
import _tv_collection_mark_05 from '../assets/channel-logos/tv-collection-mark-05.webp'
import _tv_collection_mark_06 from '../assets/channel-logos/tv-collection-mark-06.webp'
import _tv_collection_mark_07 from '../assets/channel-logos/tv-collection-mark-07.webp'
import _tv_collection_mark_08 from '../assets/channel-logos/tv-collection-mark-08.webp'
import _tv_collection_mark_09 from '../assets/channel-logos/tv-collection-mark-09.webp'
import _tv_collection_mark_10 from '../assets/channel-logos/tv-collection-mark-10.webp'
import _tv_collection_mark_11 from '../assets/channel-logos/tv-collection-mark-11.webp'
import _tv_collection_mark_12 from '../assets/channel-logos/tv-collection-mark-12.webp'
import _tv_collection_mark_13 from '../assets/channel-logos/tv-collection-mark-13.webp'
import _tv_collection_mark_14 from '../assets/channel-logos/tv-collection-mark-14.webp'
import _tv_collection_mark_15 from '../assets/channel-logos/tv-collection-mark-15.webp'
import _tv_collection_mark_16 from '../assets/channel-logos/tv-collection-mark-16.webp'
import _tv_collection_mark_17 from '../assets/channel-logos/tv-collection-mark-17.webp'
import _tv_collection_mark_18 from '../assets/channel-logos/tv-collection-mark-18.webp'
import _tv_collection_mark_19 from '../assets/channel-logos/tv-collection-mark-19.webp'
import _tv_collection_mark_20 from '../assets/channel-logos/tv-collection-mark-20.webp'
import _uncut_network from '../assets/channel-logos/uncut-network.webp'
import _valor_channel from '../assets/channel-logos/valor-channel.webp'
import _valor_tv from '../assets/channel-logos/valor-tv.webp'
import _velocity from '../assets/channel-logos/velocity.webp'
import _velvet_tv from '../assets/channel-logos/velvet-tv.webp'
import _weekend_watch from '../assets/channel-logos/weekend-watch.webp'
import _whimsy_tv from '../assets/channel-logos/whimsy-tv.webp'
import _wild_west_tv from '../assets/channel-logos/wild-west-tv.webp'
import _wit_network from '../assets/channel-logos/wit-network.webp'
import _witness_network from '../assets/channel-logos/witness-network.webp'
import _yuletide_cinema from '../assets/channel-logos/yuletide-cinema.webp'

/** The packaged logos by slug, in the order in which they are offered. */
export const CHANNEL_LOGO_IMAGES: Readonly<Record<string, ImageSourcePropType>> = {
  'movie-collection-mark-01': _movie_collection_mark_01,
  'movie-collection-mark-02': _movie_collection_mark_02,
  'movie-collection-mark-03': _movie_collection_mark_03,
  'movie-collection-mark-04': _movie_collection_mark_04,
  'movie-collection-mark-05': _movie_collection_mark_05,
  'movie-collection-mark-06': _movie_collection_mark_06,
  'movie-collection-mark-07': _movie_collection_mark_07,
  'movie-collection-mark-08': _movie_collection_mark_08,
  'movie-collection-mark-09': _movie_collection_mark_09,
  'movie-collection-mark-10': _movie_collection_mark_10,
  'movie-collection-mark-11': _movie_collection_mark_11,
  'movie-collection-mark-12': _movie_collection_mark_12,
  'movie-collection-mark-13': _movie_collection_mark_13,
  'movie-collection-mark-14': _movie_collection_mark_14,
  'movie-collection-mark-15': _movie_collection_mark_15,
  'movie-collection-mark-16': _movie_collection_mark_16,
  'movie-collection-mark-17': _movie_collection_mark_17,
  'movie-collection-mark-18': _movie_collection_mark_18,
  'movie-collection-mark-19': _movie_collection_mark_19,
  'movie-collection-mark-20': _movie_collection_mark_20,
  'tv-collection-mark-01': _tv_collection_mark_01,
  'tv-collection-mark-02': _tv_collection_mark_02,
  'tv-collection-mark-03': _tv_collection_mark_03,
  'tv-collection-mark-04': _tv_collection_mark_04,
  'tv-collection-mark-05': _tv_collection_mark_05,
  'tv-collection-mark-06': _tv_collection_mark_06,
  'tv-collection-mark-07': _tv_collection_mark_07,
  'tv-collection-mark-08': _tv_collection_mark_08,
  'tv-collection-mark-09': _tv_collection_mark_09,
  'tv-collection-mark-10': _tv_collection_mark_10,
  'tv-collection-mark-11': _tv_collection_mark_11,
  'tv-collection-mark-12': _tv_collection_mark_12,
  'tv-collection-mark-13': _tv_collection_mark_13,
  'tv-collection-mark-14': _tv_collection_mark_14,
  'tv-collection-mark-15': _tv_collection_mark_15,
  'tv-collection-mark-16': _tv_collection_mark_16,
  'tv-collection-mark-17': _tv_collection_mark_17,
  'tv-collection-mark-18': _tv_collection_mark_18,
  'tv-collection-mark-19': _tv_collection_mark_19,
  'tv-collection-mark-20': _tv_collection_mark_20,
  'curated-collection-mark-01': _curated_collection_mark_01,
  'curated-collection-mark-02': _curated_collection_mark_02,
  'curated-collection-mark-03': _curated_collection_mark_03,
  'curated-collection-mark-04': _curated_collection_mark_04,
  'curated-collection-mark-05': _curated_collection_mark_05,
  'curated-collection-mark-06': _curated_collection_mark_06,
  'curated-collection-mark-07': _curated_collection_mark_07,
  'curated-collection-mark-08': _curated_collection_mark_08,
  'curated-collection-mark-09': _curated_collection_mark_09,
  'curated-collection-mark-10': _curated_collection_mark_10,
  'surge-tv': _surge_tv,
  'blast-network': _blast_network,
  velocity: _velocity,
  'chuckle-tv': _chuckle_tv,
  'wit-network': _wit_network,
  jester: _jester,
  'prestige-tv': _prestige_tv,
  'opus-network': _opus_network,
  crown: _crown,
  'fright-network': _fright_network,
  'nocturnal-tv': _nocturnal_tv,
  dread: _dread,
  'orbit-tv': _orbit_tv,
  nebula: _nebula,
  'quasar-network': _quasar_network,
  'grip-tv': _grip_tv,
  tension: _tension,
  'edge-network': _edge_network,
  'inkwell-tv': _inkwell_tv,
  cel: _cel,
  toon: _toon,
  'hearth-tv': _hearth_tv,
  'gather-network': _gather_network,
  roots: _roots,
  lens: _lens,
  'spotlight-tv': _spotlight_tv,
  'uncut-network': _uncut_network,
  'velvet-tv': _velvet_tv,
  charm: _charm,
  'blossom-network': _blossom_network,
  'cipher-tv': _cipher_tv,
  'the-yard': _the_yard,
  'witness-network': _witness_network,
  realm: _realm,
  'arcane-tv': _arcane_tv,
  'mythos-network': _mythos_network,
  'frontier-tv': _frontier_tv,
  range: _range,
  'mesa-network': _mesa_network,
  'valor-tv': _valor_tv,
  frontline: _frontline,
  'tactical-network': _tactical_network,
  'strike-tv': _strike_tv,
  'combat-zone': _combat_zone,
  'blaze-network': _blaze_network,
  'laugh-central': _laugh_central,
  'funny-tv': _funny_tv,
  'sitcom-classics': _sitcom_classics,
  'drama-central': _drama_central,
  'the-story-network': _the_story_network,
  'summit-channel': _summit_channel,
  'chiller-tv': _chiller_tv,
  'scream-channel': _scream_channel,
  'stellar-tv': _stellar_tv,
  'nova-channel': _nova_channel,
  'quantum-network': _quantum_network,
  'suspense-channel': _suspense_channel,
  'edge-tv': _edge_tv,
  'tension-network': _tension_network,
  'toon-central': _toon_central,
  cartoon: _cartoon,
  'animated-network': _animated_network,
  'family-channel': _family_channel,
  'together-tv': _together_tv,
  'home-network': _home_network,
  'discover-channel': _discover_channel,
  'insight-tv': _insight_tv,
  'the-lens': _the_lens,
  'hearts-channel': _hearts_channel,
  'swoon-tv': _swoon_tv,
  'roses-network': _roses_network,
  'true-crime-tv': _true_crime_tv,
  'the-precinct': _the_precinct,
  'case-files-network': _case_files_network,
  'realm-tv': _realm_tv,
  'mythos-channel': _mythos_channel,
  'beyond-network': _beyond_network,
  'wild-west-tv': _wild_west_tv,
  'frontier-channel': _frontier_channel,
  'prairie-network': _prairie_network,
  'combat-tv': _combat_tv,
  'valor-channel': _valor_channel,
  'frontline-network': _frontline_network,
  '50s-movies': _50s_movies,
  '50s-movie-vault': _50s_movie_vault,
  '50s-tv': _50s_tv,
  '50s-throwback-tv': _50s_throwback_tv,
  '60s-movies': _60s_movies,
  '60s-movie-vault': _60s_movie_vault,
  '60s-tv': _60s_tv,
  '60s-throwback-tv': _60s_throwback_tv,
  '70s-movies': _70s_movies,
  '70s-movie-vault': _70s_movie_vault,
  '70s-tv': _70s_tv,
  '70s-throwback-tv': _70s_throwback_tv,
  '80s-movies': _80s_movies,
  '80s-movie-vault': _80s_movie_vault,
  '80s-tv': _80s_tv,
  '80s-throwback-tv': _80s_throwback_tv,
  '90s-movies': _90s_movies,
  '90s-movie-vault': _90s_movie_vault,
  '90s-tv': _90s_tv,
  '90s-throwback-tv': _90s_throwback_tv,
  '2000s-movies': _2000s_movies,
  '2000s-movie-vault': _2000s_movie_vault,
  '2000s-tv': _2000s_tv,
  '2000s-throwback-tv': _2000s_throwback_tv,
  '2010s-movies': _2010s_movies,
  '2010s-movie-vault': _2010s_movie_vault,
  '2010s-tv': _2010s_tv,
  '2010s-throwback-tv': _2010s_throwback_tv,
  '2020s-movies': _2020s_movies,
  '2020s-movie-vault': _2020s_movie_vault,
  '2020s-tv': _2020s_tv,
  '2020s-throwback-tv': _2020s_throwback_tv,
  'classic-cinema': _classic_cinema,
  'silver-screen': _silver_screen,
  'television-vault': _television_vault,
  'legacy-tv': _legacy_tv,
  'binge-boulevard': _binge_boulevard,
  'episode-one': _episode_one,
  'serial-spotlight': _serial_spotlight,
  'prime-episodes': _prime_episodes,
  'toon-jr': _toon_jr,
  'kidz-channel': _kidz_channel,
  'junior-tv': _junior_tv,
  'whimsy-tv': _whimsy_tv,
  'family-hour': _family_hour,
  'treehouse-network': _treehouse_network,
  pebble: _pebble,
  'playhouse-network': _playhouse_network,
  'countdown-cinema': _countdown_cinema,
  'auld-lang-screen': _auld_lang_screen,
  'fresh-start-flicks': _fresh_start_flicks,
  'cupid-cinema': _cupid_cinema,
  'lovebird-lounge': _lovebird_lounge,
  'heartstrings-tv': _heartstrings_tv,
  'lucky-reel': _lucky_reel,
  'shamrock-screen': _shamrock_screen,
  'clover-channel': _clover_channel,
  'egg-hunt-cinema': _egg_hunt_cinema,
  'bunny-trail-movies': _bunny_trail_movies,
  'easter-parade': _easter_parade,
  'secret-garden-tv': _secret_garden_tv,
  'springtime-screen': _springtime_screen,
  'pastel-picture-house': _pastel_picture_house,
  'saturday-matinee': _saturday_matinee,
  'backlot-cinema': _backlot_cinema,
  'weekend-watch': _weekend_watch,
  'firecracker-films': _firecracker_films,
  'stars-and-reels': _stars_and_reels,
  'freedom-flicks': _freedom_flicks,
  'pumpkin-prime': _pumpkin_prime,
  'haunt-hub': _haunt_hub,
  'candy-corn-cinema': _candy_corn_cinema,
  'turkey-time-tv': _turkey_time_tv,
  'harvest-cinema': _harvest_cinema,
  'family-feast-flicks': _family_feast_flicks,
  'yuletide-cinema': _yuletide_cinema,
  'mistletoe-movies': _mistletoe_movies,
  'north-pole-network': _north_pole_network,
}
